// The laboratory page.

import { install as kit } from '../assets/kit.ts'
import { install as labShell } from '../assets/lab/shell.ts'
import { install as lock } from '../assets/lock/lock.ts'
import { addSettingsScreen } from '../assets/settings/settings-screen.ts'
import { addFrame } from '../assets/shell/frame.ts'
import { install as shell } from '../assets/shell/shell.ts'
import { install as signIn } from '../assets/shell/sign-in.ts'
import { install as simpleScreens } from '../assets/shell/simple.ts'
import { sayUnfinished } from '../assets/shell/unfinished.ts'
import { frameOf } from '../assets/shell/whose.ts'
import { install as toolkit } from '../assets/toolkit/toolkit.ts'

toolkit()
lock()
addFrame(frameOf('lab'))
shell()
labShell()
simpleScreens()
sayUnfinished('desk', 'flask-conical', [
  'هذه صفحة المختبر، وشاشاتها ما زالت قيد الإعداد.',
  'This is the laboratory’s page; its screens are still being built.',
])
addSettingsScreen()
kit()
signIn('lab')

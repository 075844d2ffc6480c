// The clinic page for the doctor.

import { install as kit } from '../assets/kit.ts'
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
addFrame(frameOf('clinic'))
shell()
simpleScreens()
sayUnfinished('queue', 'stethoscope', [
  'هذه صفحة طبيب العيادة، وشاشاتها ما زالت قيد الإعداد.',
  'This is the page of the clinic’s doctor; its screens are still being built.',
])
addSettingsScreen()
kit()
signIn('clinic')

// The clinic page for the front desk.

import { install as kit } from '../assets/kit.ts'
import { install as lock } from '../assets/lock/lock.ts'
import { addFrame } from '../assets/shell/frame.ts'
import { install as shell } from '../assets/shell/shell.ts'
import { install as signIn } from '../assets/shell/sign-in.ts'
import { install as simpleScreens } from '../assets/shell/simple.ts'
import { sayUnfinished } from '../assets/shell/unfinished.ts'
import { frameOf } from '../assets/shell/whose.ts'
import { install as toolkit } from '../assets/toolkit/toolkit.ts'

toolkit()
lock()
// The doctor's page and the display hand a page object to shell(); here the frame is added by a
// call of its own and shell() gets nothing.
addFrame(frameOf('clinic'))
shell()
simpleScreens()
// The text comes as a pair, Arabic first and English second.
sayUnfinished('desk', 'stethoscope', [
  'هذه صفحة استقبال العيادة، وشاشاتها ما زالت قيد الإعداد.',
  'This is the page of the clinic’s front desk; its screens are still being built.',
])
kit()
signIn('clinic')

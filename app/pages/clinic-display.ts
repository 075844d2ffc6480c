// The clinic page as the display of the waiting room.
import { addFrame } from '../assets/shell/frame.ts'
import { install as shell } from '../assets/shell/shell.ts'
import { sayUnfinished } from '../assets/shell/unfinished.ts'
import { frameOf } from '../assets/shell/whose.ts'
import { install as toolkit } from '../assets/toolkit/toolkit.ts'

toolkit()
addFrame({ name: frameOf('clinic').name })
shell()
sayUnfinished('display', 'monitor', [
  'هذه شاشة انتظار العيادة، وما زالت قيد الإعداد.',
  'This is the clinic’s waiting-room display; it is still being built.',
])

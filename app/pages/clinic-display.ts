// The clinic page as the display of the waiting room.
import { sayUnfinished } from '../assets/doctor/unfinished.ts'
import { install as toolkit } from '../assets/toolkit/toolkit.ts'

toolkit()
sayUnfinished(
  'هذه شاشة انتظار العيادة، وما زالت قيد الإعداد.',
  'This is the clinic’s waiting-room display; it is still being built.',
)

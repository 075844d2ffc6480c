// What each page of the clinic shows until its first screen stands.
import { sayUnfinished } from '../shell/unfinished.ts'

/**
 * The text is a pair, Arabic first and English second, and nothing is said before the function is
 * called.
 */
export const doctorScreens = () =>
  sayUnfinished('queue', 'stethoscope', [
    'هذه صفحة طبيب العيادة، وشاشاتها ما زالت قيد الإعداد.',
    'This is the page of the clinic’s doctor; its screens are still being built.',
  ])

/**
 * `desk` is also what `clinicPage` pins for this role, as `queue` is for the doctor.
 */
export const deskScreens = () =>
  sayUnfinished('desk', 'stethoscope', [
    'هذه صفحة استقبال العيادة، وشاشاتها ما زالت قيد الإعداد.',
    'This is the page of the clinic’s front desk; its screens are still being built.',
  ])

/**
 * The name differs from the pin here: `clinicPage` gives the display `desk` too.
 */
export const displayScreen = () =>
  sayUnfinished('display', 'monitor', [
    'هذه شاشة انتظار العيادة، وما زالت قيد الإعداد.',
    'This is the clinic’s waiting-room display; it is still being built.',
  ])

// What the laboratory's page shows until its first screen stands.
import { sayUnfinished } from '../shell/unfinished.ts'

export const labScreens = () =>
  sayUnfinished('desk', 'flask-conical', [
    'هذه صفحة المختبر، وشاشاتها ما زالت قيد الإعداد.',
    'This is the laboratory’s page; its screens are still being built.',
  ])

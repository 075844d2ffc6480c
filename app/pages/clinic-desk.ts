// The clinic page for the front desk.
import { install as accountNames } from '../assets/doctor/account-names.ts'
import { sayUnfinished } from '../assets/doctor/unfinished.ts'
import { install as toolkit } from '../assets/toolkit/toolkit.ts'

toolkit()
accountNames()
sayUnfinished(
  'هذه صفحة استقبال العيادة، وشاشاتها ما زالت قيد الإعداد.',
  'This is the page of the clinic’s front desk; its screens are still being built.',
)

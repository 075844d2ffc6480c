// The clinic page for the doctor.
import { install as accountNames } from '../assets/doctor/account-names.ts'
import { sayUnfinished } from '../assets/doctor/unfinished.ts'
import { install as toolkit } from '../assets/toolkit/toolkit.ts'

toolkit()
accountNames()
sayUnfinished(
  'هذه صفحة طبيب العيادة، وشاشاتها ما زالت قيد الإعداد.',
  'This is the page of the clinic’s doctor; its screens are still being built.',
)

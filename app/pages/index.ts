// The chooser of the sample workplaces.
import { install as chooser } from '../assets/chooser/chooser.ts'
import { install as lock } from '../assets/lock/lock.ts'
import { install as toolkit } from '../assets/toolkit/toolkit.ts'

toolkit()
lock()
chooser()

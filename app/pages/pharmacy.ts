import { install as toolkit } from '../assets/toolkit/toolkit.ts'

toolkit()

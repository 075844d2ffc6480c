// The clinic page as the display of the waiting room.
import { clinicPage } from '../assets/doctor/page.ts'
import { displayScreen } from '../assets/doctor/unfinished.ts'
import { speakLabels } from '../assets/shell/labels.ts'
import { install as shell } from '../assets/shell/shell.ts'
import { install as toolkit } from '../assets/toolkit/toolkit.ts'

toolkit()
shell(clinicPage('tv'))
speakLabels()
displayScreen()

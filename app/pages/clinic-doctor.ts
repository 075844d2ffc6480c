// The clinic page for the doctor.
import { install as syncProblems } from '../assets/cloud/problems/problems.ts'
import { clinicPage } from '../assets/doctor/page.ts'
import { doctorScreens } from '../assets/doctor/unfinished.ts'
import { install as kit } from '../assets/kit.ts'
import { install as lock } from '../assets/lock/lock.ts'
import { addSettingsScreen } from '../assets/settings/settings-screen.ts'
import { speakLabels } from '../assets/shell/labels.ts'
import { install as shell } from '../assets/shell/shell.ts'
import { install as signIn } from '../assets/shell/sign-in.ts'
import { install as simpleScreens } from '../assets/shell/simple.ts'
import { install as toolkit } from '../assets/toolkit/toolkit.ts'

/**
 * Made once, because shell() and signIn() have to get the same page.
 */
const page = clinicPage('doc')

toolkit()
lock()
shell(page)
speakLabels()
simpleScreens()
doctorScreens()
addSettingsScreen()
// pages/problems.ts waits until the page has loaded and then installs this module only if
// TAVPROBLEMS is still missing.
syncProblems()
// Follows the calls that add screens, as it does on the pharmacy page.
kit()
signIn(page)

// The laboratory page.
import { install as syncProblems } from '../assets/cloud/problems/problems.ts'
import { install as kit } from '../assets/kit.ts'
import { labPage } from '../assets/lab/page.ts'
import { labScreens } from '../assets/lab/unfinished.ts'
import { install as lock } from '../assets/lock/lock.ts'
import { addSettingsScreen } from '../assets/settings/settings-screen.ts'
import { install as shell } from '../assets/shell/shell.ts'
import { install as signIn } from '../assets/shell/sign-in.ts'
import { install as simpleScreens } from '../assets/shell/simple.ts'
import { install as toolkit } from '../assets/toolkit/toolkit.ts'

/**
 * One object for both shell() and signIn(), made before either runs.
 */
const page = labPage()

toolkit()
lock()
shell(page)
simpleScreens()
// The laboratory's own screens stand between the simple ones and the settings; otherwise the calls
// run as on the doctor's page, without speakLabels().
labScreens()
addSettingsScreen()
syncProblems()
kit()
signIn(page)

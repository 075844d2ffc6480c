// A small clinic that shows the whole page kit: /dev/workplace.html?lang=en&theme=dark
// The order of these calls is the order on the real pages.
import { install as release } from '../assets/cloud/release.ts'
import { install as dock } from '../assets/dock/dock.ts'
import { clinicPage } from '../assets/doctor/page.ts'
import { install as kit } from '../assets/kit.ts'
import { people, workplaces } from '../assets/sample/people.ts'
import { speakLabels } from '../assets/shell/labels.ts'
import { install as shell } from '../assets/shell/shell.ts'
import { install as simpleScreens } from '../assets/shell/simple.ts'
import { install as toolkit } from '../assets/toolkit/toolkit.ts'
import { install as leaves } from './workplace/dates.ts'
import { addCounter, install as counter } from './workplace/dock.ts'
import { install as fees } from './workplace/fees.ts'
import { install as patients } from './workplace/patients.ts'
import { install as queue } from './workplace/queue.ts'
import { install as reports } from './workplace/reports.ts'
import { install as schedule } from './workplace/schedule.ts'
import { install as settings } from './workplace/settings.ts'
import { install as lists } from './workplace/tables.ts'

release()
toolkit()
// The spread comes first so that the frame given here wins. It replaces a frame from clinicPage as
// a whole; the two are not merged.
shell({
  ...clinicPage('doc'),
  frame: { name: workplaces.clinic, person: { name: people.drolvek.n, role: ['الطبيب', 'Doctor'] } },
})
speakLabels()
simpleScreens()

queue()
schedule()
// Adds listeners to the document, so it must run only once: with two sets, one click on Save would
// enter the leave twice.
leaves()
patients()
PH.addNavGroup('money', 'wallet', ['المال', 'Money'])
fees()
reports()
lists()
addCounter()
settings()

kit()
dock()
// Looks up the sections that addCounter put into its screen and calls PH.dock.create, so it has to
// follow both addCounter() and dock().
counter()

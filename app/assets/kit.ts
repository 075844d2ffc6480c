// What a person arranges on every workplace page. Comes after the page's screens, which it finds and fits.
import { install as datePicker } from './dates/date-picker.ts'
import { install as look } from './settings/settings.ts'
import { install as tables } from './tables/tables.ts'
import { install as workspace } from './workspace/workspace.ts'

export function install() {
  workspace()
  look()
  tables()
  datePicker()
}

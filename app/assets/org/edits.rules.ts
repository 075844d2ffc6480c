// Changes to the organisation. Each writes its line to the activity log and raises "change".
import type { OrganisationEvents } from './events.rules.ts'
import type { Lists } from './lists.rules.ts'
import type { createLookups } from './lookups.rules.ts'
import type { LogKind, Unit } from './records.rules.ts'

interface Options {
  lists: Lists
  lookups: ReturnType<typeof createLookups>
  addLog(kind: LogKind, ar: string, en: string): void
  emit<Name extends keyof OrganisationEvents>(name: Name, payload: OrganisationEvents[Name]): void
}

export type NewUnit = Pick<Unit, 'id' | 'type' | 'name'> & Partial<Unit>

export function createEdits({ lists, lookups, addLog, emit }: Options) {
  return {
    /** Answers the unit that has the id already, where there is one. */
    addUnit(fields: NewUnit): Unit {
      const known = lookups.unit(fields.id)
      if (known) return known
      const unit: Unit = { on: true, ext: false, mgr: null, short: fields.name, ...fields }
      lists.units.push(unit)
      const [ar, en] = unit.name
      if (!unit.silent) addLog('struct', `أُضيفت وحدة ${ar}`, `Unit ${en} added`)
      emit('change', 'struct')
      return unit
    },
  }
}

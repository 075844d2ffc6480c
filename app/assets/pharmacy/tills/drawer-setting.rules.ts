// Whether each PC has a drawer of its own, which tills that made, and how new the PCs' pages are.
import type { MapUnit } from '../../cloud/live/unit.rules.ts'

/** Once on, it is never turned off again: a till's money would be left without a drawer. */
export interface DrawerSetting {
  on: boolean | 0 | 1
  /** Person id of the manager, and the day. */
  by?: string
  d?: string
}

export interface ListedTill {
  /** Its name. */
  n: string
  /** The PC's id. */
  dev: string
  d?: string
}

export interface PageBuild {
  /** Rises with each build that other PCs must know of. */
  b: number
  v?: string
  d?: string
}

/** The till that belongs to a PC. */
export const tillOfDevice = (device: string) => `D${device.slice(0, 5).padEnd(5, '0')}`

/** `changed` brings the tills of this page in step. */
export function createDrawerSetting(changed?: () => void) {
  // Names arrive from other PCs: none may mean a member that every object has.
  const TCFG: Partial<Record<string, DrawerSetting>> = Object.create(null)
  const TLIST: Partial<Record<string, ListedTill>> = Object.create(null)
  const builds: Partial<Record<string, PageBuild>> = Object.create(null)

  const tcfg: MapUnit<DrawerSetting> = {
    map: () => TCFG,
    cold: 0,
    mgr: true,
    dels: false,
    shape: { on: 'b', 'by?': 's', 'd?': 's' },
    ok: ({ on }) => !!on || 'it is not turned off again',
    after: changed,
  }
  const tlist: MapUnit<ListedTill> = {
    map: () => TLIST,
    cold: 0,
    dels: false,
    shape: { n: 's', dev: 's', 'd?': 's' },
    ok: ({ dev }, _current, key) => key === tillOfDevice(dev) || 'not this PC’s till',
    after: changed,
  }
  const dvs: MapUnit<PageBuild> = {
    map: () => builds,
    cold: 0,
    dels: false,
    shape: { b: 'n+', 'v?': 's', 'd?': 's' },
    ok: (_build, _current, key) => /^[a-z0-9]{1,8}$/.test(key) || 'not a PC',
  }
  return { TCFG, TLIST, builds, units: { tcfg, tlist, dvs } }
}

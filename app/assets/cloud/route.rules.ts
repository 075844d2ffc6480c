import type { Place } from './account.rules.ts'

export interface Route {
  page: string
  /** Chooses the role's screens on a page that several roles share. */
  user?: string
  demoId: string
  fragment: string
}

/** The page that a workplace opens for this person, and the sample person whose role the page takes. */
export function routeOf({ kind, role, manager }: Place): Route {
  if (kind === 'pharmacy') return { page: 'pharmacy', demoId: 'fenra', fragment: '' }
  if (kind === 'lab') {
    const user = manager ? 'velk' : 'namyr'
    return { page: 'lab', user, demoId: user, fragment: '' }
  }
  return ['secretary', 'owner', 'manager'].includes(role)
    ? { page: 'clinic-doctor', user: 'pexa', demoId: 'pexa', fragment: '#desk' }
    : { page: 'clinic-doctor', user: 'drolvek', demoId: 'drolvek', fragment: '#queue' }
}

export function addressOf(place: Place) {
  const { page, user, fragment } = routeOf(place)
  return `${page}.html${user ? `?user=${user}` : ''}${fragment}`
}

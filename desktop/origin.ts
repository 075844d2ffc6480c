/** The one address of every page. */
export const ORIGIN = 'tavrel://app'

export const START_PAGE = 'start.html'

/** Whether an address is one of the application's own pages. Every sender check rests on this. */
export function isOurs(address: string | undefined | null) {
  const url = address ? URL.parse(address) : null
  return url?.protocol === 'tavrel:' && url.host === 'app'
}

/** Whether an address is that of one page. A page that only shows itself to those who wait (`display`) has no say. */
export function isNamed(page: string, address: string) {
  const url = URL.parse(address)
  return isOurs(address) && url?.pathname === `/${page}` && !url.searchParams.has('display')
}

// A browser knows no schemes but its own: what the shell calls tavrel://app/x stands at https://app.tavrel/x in it.
// Addresses, headers and messages that pass between the two are put into the other side's form.

const schemes = new Set<string>()

export const knownSchemes: ReadonlySet<string> = schemes

export function addScheme(scheme: string) {
  schemes.add(scheme)
}

/** Changes every address in a text. */
export function toBrowser(text: string) {
  for (const scheme of schemes) {
    if (!text.includes(`${scheme}://`)) continue
    text = text.replaceAll(new RegExp(`\\b${scheme}://([a-z0-9-]+)`, 'g'), `https://$1.${scheme}`)
  }
  return text
}

/** Changes every address in a text. */
export function toShell(text: string) {
  for (const scheme of schemes) {
    if (!text.includes(`.${scheme}`)) continue
    text = text.replaceAll(new RegExp(`https://([a-z0-9-]+)\\.${scheme}(?![\\w.-])`, 'g'), `${scheme}://$1`)
  }
  return text
}

// The organisation model of a workplace page. It starts with the sample organisation.
import { chosenLanguage } from '../language.ts'
import { sampleAccount, sampleOrganisations } from '../sample/organisation.ts'
import { createOrganisation } from './organisation.rules.ts'

declare global {
  var ORG: Organisation | undefined
}

/** Grows by the members that later modules add. */
export interface Organisation extends ReturnType<typeof createOrganisation> {}

export function install() {
  globalThis.ORG = createOrganisation({
    orgs: sampleOrganisations(),
    account: sampleAccount(),
    home: { type: 'pharmacy', unit: 'main' },
    language: chosenLanguage,
    report: (reason) => console.error('The organisation model met an error', reason),
  })
}

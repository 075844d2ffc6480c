/*
 * Opens the sample organisation for tests in a fixed language; unless a test passes its own
 * `report`, an error that the model reports is thrown by `assert.ifError`.
 */
import assert from 'node:assert/strict'
import { sampleAccount, sampleOrganisations } from '../sample/organisation.ts'
import type { Language } from '../wording/pair.rules.ts'
import { createOrganisation } from './organisation.rules.ts'

/** The sample organisation, seen from its main pharmacy. */
export const openOrganisation = (language: Language = 'en', report: (reason: unknown) => void = assert.ifError) =>
  createOrganisation({
    orgs: sampleOrganisations(),
    account: sampleAccount(),
    home: { type: 'pharmacy', unit: 'main' },
    language: () => language,
    report,
  })

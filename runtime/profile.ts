import { existsSync, mkdirSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'

/** What a browser offers over the pages that it shows, and no switch takes away. */
const UNWANTED = {
  translate: { enabled: false },
  credentials_enable_service: false,
  autofill: { profile_enabled: false, credit_card_enabled: false },
}

/** Makes a folder into a browser's profile, with the settings of a window that belongs to an application. */
export function makeProfile(folder: string) {
  const file = join(folder, 'Default', 'Preferences')
  if (existsSync(file)) return
  mkdirSync(dirname(file), { recursive: true })
  writeFileSync(file, JSON.stringify(UNWANTED))
}

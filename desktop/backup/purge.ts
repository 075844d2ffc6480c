// What a sign-out or a change of workplace takes off this PC doesn't stay in its backups.
import { mkdirSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { join } from 'node:path'
import { type Copies, entriesOf } from './copies.ts'
import type { BackupOptions, Copy } from './copy.ts'
import type { Making } from './making.ts'
import { discard } from './removal.ts'

export type Purge = (keep: { wp: string; who: string } | null) => Promise<void>

/** Copies of cloud workplaces go, except those of the given place; without one, so does what their restores replaced. */
export function createPurge(
  { userData, log, changed }: BackupOptions,
  { copies, making }: { copies: Copies; making: Making },
): Purge {
  return async (keep) => {
    const goes = ({ mode, wp, who }: Copy) => mode === 'cloud' && !(wp === keep?.wp && who === keep.who)
    const underWay = making.underWay()
    if (!keep) {
      const replaced = join(userData, 'replaced')
      const ofRestores = entriesOf(replaced).filter((name) => name.endsWith('-restore-cloud'))
      await remove(ofRestores.map((name) => join(replaced, name)))
    }
    await Promise.all(copies.list().filter(goes).map(removeCopy))

    // It may have been begun before the sign-out.
    const made = await underWay
    const late = made?.ok && copies.about(made.id)
    if (late && goes(late)) await removeCopy(late)
    changed()
  }

  async function removeCopy({ id }: Copy) {
    await making.unread(id)
    await remove([copies.folderOf(id)])
  }

  async function remove(folders: string[]) {
    if (!folders.length) return
    mkdirSync(copies.folder, { recursive: true })
    for (const draft of discard(copies.folder, folders, log)) {
      // What is held by another program now goes with the next copy.
      await rm(draft, { recursive: true, force: true, maxRetries: 3 }).catch(() => {})
    }
  }
}

// What an account may write: records arrive from every PC of the pharmacy, and some name a person or need a manager.
import type { Writer } from '../../cloud/live/unit.rules.ts'
import type { Member } from './members.rules.ts'

export interface WriterOptions {
  /** With an account. In the sample everybody may everything. */
  real: boolean
  team: () => readonly Member[] | undefined
  /** Asks the server who an unknown account is. The answer arrives with the next list of members. */
  lookUp?: (account: string) => void
}

export type Writers = ReturnType<typeof createWriters>

export function createWriters({ real, team, lookUp }: WriterOptions) {
  const member = (test: (member: Member) => boolean) => team()?.find(test)
  const manages = (found: Member | undefined) => !real || !!(found?.owner || found?.mgr)

  function pidOfUid(account: string) {
    const id = member(({ uid }) => uid === account)?.id
    if (id === undefined && isNamed(account)) lookUp?.(account)
    return id
  }

  return {
    isMgr: (person: string) => manages(member(({ id }) => id === person)),
    isMgrUid: (account: string) => manages(member(({ uid }) => uid === account)),
    pidOfUid,

    /** Whether a record that the account wrote may name the person as its author. */
    mayName(writer: Writer, person: string) {
      if (!writer || !real || writer === '?ok') return true
      // Nobody vouches for the writer yet: it can't be one of the team.
      if (writer === '?') return !member(({ id, prov }) => id === person && !prov)
      return pidOfUid(writer) === person
    },

    /** Whether the account may acknowledge safety alerts; nothing while it can't be placed. */
    mayAcknowledge(writer: Writer) {
      if (!writer || !real || writer === '?ok') return true
      const found = member(({ uid }) => uid === writer)
      return found && found.role !== 'cash'
    },
  }
}

const isNamed = (account: string) => account !== '' && !account.startsWith('?')

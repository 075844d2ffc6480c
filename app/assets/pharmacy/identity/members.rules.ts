// The people of an account's pharmacy, and by which ids the page knows them.
import type { PageAccount } from '../../cloud/account.rules.ts'
import { cleaned } from './names.rules.ts'

/** As the server's member list is kept on this PC. */
export interface MemberRow {
  user_id: string
  full_name: string
  role: string
  is_manager: boolean
  joined: string
  /** 1 until the server has confirmed the member. */
  prov?: 1
}

export interface Member {
  id: string
  /** Account id. */
  uid: string
  name: string
  mgr: boolean
  prov: boolean
  owner: boolean
  role: 'owner' | 'umgr' | 'pharm' | 'cash'
  joined: string
}

type Account = Pick<PageAccount, 'uid' | 'role' | 'manager' | 'owner' | 'people'>

/** The sample owner's id, so that what the organisation model says of the owner stays true. */
export const OWNER = 'fenra'

/** `stored` is the kept list as text. `name` is how the signed-in account is called. */
export function membersOf(account: Account, name: string, stored: string | null) {
  const rows = rowsOf(account, name, stored)
  const owner = ownerOf(rows, account)
  const personId = (uid: string) => (uid === owner ? OWNER : `m${uid.replaceAll('-', '').slice(0, 8)}`)
  const team = rows.map((row): Member => {
    const isOwner = row.user_id === owner
    const isManager = row.is_manager && !row.prov
    return {
      id: personId(row.user_id),
      uid: row.user_id,
      name: row.user_id === account.uid ? name : cleaned(row.full_name).trim() || '—',
      mgr: isManager,
      prov: row.prov === 1,
      owner: isOwner,
      role: isOwner ? 'owner' : isManager ? 'umgr' : row.role === 'pharmacist' ? 'pharm' : 'cash',
      joined: row.joined,
    }
  })
  return { team, personId }
}

function rowsOf(account: Account, name: string, stored: string | null) {
  const rows = readRows(stored)
  for (const person of account.people) {
    if (!person.u) continue
    const row = rows.find(({ user_id }) => user_id === person.u)
    if (row) {
      delete row.prov
      row.is_manager = Boolean(person.manager)
      row.full_name = person.name || row.full_name
    } else rows.push(newRow(person.u, person.name, person.role, person.manager))
  }
  if (!rows.some(({ user_id }) => user_id === account.uid)) {
    rows.push(newRow(account.uid, name, account.role, account.manager))
  }
  return rows.sort((a, b) => (a.joined < b.joined ? -1 : Number(a.joined > b.joined)))
}

const newRow = (user_id: string, full_name = '', role = '', manager = false): MemberRow => ({
  user_id,
  full_name,
  role: role || 'pharmacist',
  is_manager: manager,
  joined: '',
})

/** An unreadable list is empty: the server sends it again. */
function readRows(stored: string | null): MemberRow[] {
  try {
    const rows: unknown = JSON.parse(stored ?? '[]')
    if (!Array.isArray(rows)) return []
    return rows
      .filter((row) => typeof row?.user_id === 'string' && row.user_id)
      .map((row) => ({
        ...newRow(row.user_id, String(row.full_name ?? ''), String(row.role ?? ''), row.is_manager === true),
        joined: String(row.joined ?? ''),
        ...(row.prov && { prov: 1 as const }),
      }))
  } catch {
    return []
  }
}

/**
 * Who the workplace names as its owner, else the manager who joined first, else the first of the others. Whoever signs
 * in on a PC that hasn't heard of the other members yet doesn't become the owner by being the only one known.
 */
function ownerOf(rows: MemberRow[], account: Account) {
  if (account.owner) return account.uid
  const others = rows.filter(({ user_id }) => user_id !== account.uid)
  const manager = others.find((row) => row.is_manager) ?? rows.find((row) => row.is_manager)
  return (manager ?? others[0])?.user_id
}

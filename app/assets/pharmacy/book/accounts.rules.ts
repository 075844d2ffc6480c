// The accounts of the cash book: a family word and mostly ":" with an id, as in "drawer:D1".
import type { Pair } from '../../wording/pair.rules.ts'
import { shortTillName, type TillDevice } from '../tills/till-devices.rules.ts'

/** Card payments that the bank has yet to pay out. */
export const CLEAR = 'clear:card'

/** Who and what the accounts stand for. What is missing gets a plain name. */
export interface AccountNames {
  till(id: string): Pick<TillDevice, 'name' | 'unit'> | null | undefined
  /** The short name of a branch. */
  branch(id: string): Pair | undefined
  employee?(id: string): Pair | undefined
  supplier?(index: number): Pair | undefined
  corporate?(id: string): Pair | undefined
  category?(id: string): Pair | undefined
}

const NAMES: Record<string, Pair> = {
  '': ['—', '—'],
  bank: ['الحساب المصرفي', 'Bank account'],
  owner: ['المالك', 'The owner'],
  cust: ['الزبائن', 'Customers'],
  [CLEAR]: ['بطاقات بانتظار التسوية', 'Card payments awaiting settlement'],
  'ar:cust': ['ديون الزبائن', 'Customers’ debts'],
  diff: ['فروقات العدّ', 'Count differences'],
  open: ['رصيد افتتاحي', 'Opening balance'],
  'safe:main': ['الخزنة الرئيسية', 'Main safe'],
}

/** Whether the pharmacy itself holds the account's money. */
export const isOwn = (account: string | undefined) => /^(drawer:|safe:|clear:|bank$)/.test(account ?? '')

export const isDrawer = (account: string | undefined) => !!account?.startsWith('drawer:')

export const drawerOf = (till: string) => `drawer:${till}`

export const safeOf = (branch: string) => `safe:${branch}`

/** The branch that holds a safe or a drawer. */
export function branchOf(account: string | undefined, names: Pick<AccountNames, 'till'>) {
  const [family, id] = partsOf(account ?? '')
  if (family === 'safe') return id
  if (family !== 'drawer') return null
  return id.startsWith('dev:') ? id.slice(4) : (attempt(() => names.till(id))?.unit ?? null)
}

export function nameOf(account: string | null | undefined, names: AccountNames): Pair {
  const text = account ?? ''
  if (Object.hasOwn(NAMES, text)) return NAMES[text] as Pair
  return attempt(() => namedAfter(text, names)) ?? fallback(text)
}

function namedAfter(account: string, names: AccountNames): Pair | undefined {
  const [family, id] = partsOf(account)
  if (family === 'drawer') {
    const till = names.till(id)
    const [name, nameEn] = till ? shortTillName(till) : [id, id]
    return [`درج ${name}`, `${nameEn} drawer`]
  }
  if (family === 'safe') {
    const branch = names.branch(id)
    return branch && [`خزنة ${branch[0]}`, `${branch[1]} safe`]
  }
  if (family === 'exp') {
    const category = names.category?.(id)
    return category && [`مصروف: ${category[0]}`, `Expense: ${category[1]}`]
  }
  if (family === 'sup') return names.supplier?.(Number(id))
  if (family === 'org') return names.corporate?.(id)
  if (family === 'staff') return names.employee?.(id)
}

function fallback(account: string): Pair {
  const [family, id] = partsOf(account)
  if (family === 'drawer') return [`درج ${id}`, `${id} drawer`]
  if (family === 'safe') return [`خزنة ${id}`, `${id} safe`]
  if (family === 'exp') return ['مصروف', 'Expense']
  if (family === 'sup') return ['مورّد', 'Supplier']
  if (family === 'org') return ['جهة', 'Corporate account']
  if (family === 'staff') return [id, id]
  return [account, account]
}

function partsOf(account: string): [family: string, id: string] {
  const colon = account.indexOf(':')
  return colon < 0 ? [account, ''] : [account.slice(0, colon), account.slice(colon + 1)]
}

/** A list that fails must not keep the money screens from showing. */
function attempt<Answer>(ask: () => Answer): Answer | undefined {
  try {
    return ask()
  } catch {
    return undefined
  }
}

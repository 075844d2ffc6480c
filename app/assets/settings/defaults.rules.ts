// What a setting is while nobody has chosen it.

/** Which items of a screen part show, and in which order. */
export interface ListSetting {
  o?: string[]
  /** By item: true when switched off. */
  off?: Record<string, boolean>
}

export const defaults: Partial<Record<string, string | boolean | ListSetting>> = {
  'g.font': 'm',
  'g.density': 'auto',
  'g.accent': 'green',
  'g.tblmode': 'auto',

  'pos.parts': { o: ['top', 'find', 'quick', 'cart', 'foot'] },
  'pos.bits': { off: off('numpad') },
  'pos.acts': {},
  'pos.cols': {},
  'pos.pays': {},
  'pos.defPay': 'cash',
  'pos.density': '',
  'pos.side': 'end',
  'pos.tile': 'm',
  'pos.rows': '1',

  'dashboard.blocks': {
    o: ['figs', 'money', 'start', 'hour', 'week', 'ex', 'top', 'pay', 'staff', 'dev', 'recent'],
  },
  'dashboard.density': '',
  'dashboard.four': {
    o: ['sales', 'margin', 'invoices', 'drawer', 'profit', 'avg', 'cash', 'card', 'credit', 'ret', 'disc'],
    off: off('profit', 'avg', 'cash', 'card', 'credit', 'ret', 'disc'),
  },
  'dashboard.per': 'today',
  'dashboard.cash': 'till',

  'inventory.tabs': { off: off('pack') },
  'inventory.entryFields': { off: off('loc', 'whole', 'floor', 'min') },
  'cash.tabs': {},
  'staff.tabs': {},
  'delivery.tabs': { off: off('overview', 'profit', 'mkt') },
  'offers.tiers': false,
}

function off(...items: string[]) {
  return Object.fromEntries(items.map((item) => [item, true]))
}

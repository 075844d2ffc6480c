// The sample pharmacy's suppliers: a supplier's number is its place in the list.
import type { Pair } from '../../wording/pair.rules.ts'

export const sampleSuppliers: Pair[] = [
  ['مذخر الرافد', 'Rafid Store'],
  ['توريدات تمار', 'Tamar Supply'],
  ['مذخر النور', 'Noor Store'],
]

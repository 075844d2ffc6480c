// What the sample pharmacy has on its shelves, by drug id.

import type { CategoryKey } from '../core/constants.rules.ts'
import { inStoreBarcode } from './barcode.ts'
import { sampleMakers } from './sample-master.ts'
import type { StockRecord } from './stock-record.rules.ts'

/** New records at each call, since a page changes them. */
export const sampleStock = (): Record<string, StockRecord> =>
  Object.fromEntries(
    rows.map(([id, bar, price, cost, strips, min, loc, cat, quick, rate, sup, onOrder], place) => [
      id,
      {
        bar,
        price,
        cost,
        strips,
        min,
        loc,
        cat,
        quick,
        rate,
        sup,
        onOrder,
        bc: inStoreBarcode(1041 + 37 * place),
        ...(sampleMakers[id] && { co: sampleMakers[id] }),
        b: (batches[id] ?? []).map(([no, exp, packs]) => ({ no, exp, q: packs * strips })),
      },
    ]),
  )

/**
 * The columns of a row, read by position: sampleStock takes them apart in this same order, and
 * several neighbours are plain numbers, so two that change places would still pass the type check.
 * The trade name becomes `bar`. The minimum and the order are in packs, while the batches of a
 * record count units, which is why sampleStock multiplies the packs of each batch by unitsInPack:
 * 28 packs of warfarin with 3 units each become 84. The supplier is a place in the supplier list,
 * from 0.
 */
type Row = [
  id: string,
  tradeName: string,
  price: number,
  cost: number,
  unitsInPack: number,
  minimum: number,
  shelf: string,
  category: CategoryKey,
  isQuick: 0 | 1,
  packsADay: number,
  supplier: number,
  onOrder: number,
]

/**
 * The id ties a row to its batches and its maker. One without batches would get an empty list, and
 * one without a maker, such as calcium, gets no `co`. Barcodes come from the place in this list,
 * 1041 for the first and 1078 for the second, so a row put in between changes those after it.
 * Prices are taken as written here, not worked out from the margins. The five items with fewer
 * packs than their minimum are the ones with an order: simvastatin, for example, has 13 packs
 * against a minimum of 18, and 20 on the way.
 */
const rows: Row[] = [
  ['warfarin', 'وارمزرا', 6_500, 4_900, 3, 15, 'A-04', 'cardio', 0, 1.4, 0, 0],
  ['aspirin', 'أسبيروفا', 2_250, 1_600, 3, 40, 'A-01', 'cardio', 1, 6, 0, 0],
  ['ibuprofen', 'إيبوزيلدا', 2_500, 1_750, 2, 30, 'B-02', 'pain', 1, 7, 1, 0],
  ['paracetamol', 'بارنوفيلا', 1_500, 1_000, 2, 60, 'B-01', 'pain', 1, 14, 1, 0],
  ['amoxiclav', 'كلافورونا', 9_750, 7_250, 2, 20, 'C-03', 'abx', 1, 3.5, 0, 24],
  ['clarithromycin', 'كلاروميندا', 12_000, 9_000, 2, 10, 'C-05', 'abx', 0, 1.8, 2, 0],
  ['simvastatin', 'سيمفالونا', 5_750, 4_250, 3, 18, 'A-07', 'cardio', 0, 2.5, 1, 20],
  ['omeprazole', 'أومزيرانا', 4_250, 3_000, 2, 25, 'D-01', 'gi', 1, 5, 1, 0],
  ['clopidogrel', 'كلوبيريندا', 9_500, 7_250, 2, 15, 'A-05', 'cardio', 0, 2.2, 0, 0],
  ['metformin', 'ميتسورينا', 4_000, 2_900, 3, 35, 'E-01', 'diab', 1, 6.5, 0, 0],
  ['lisinopril', 'ليسوفيرنا', 4_750, 3_500, 2, 30, 'A-06', 'cardio', 0, 4.5, 1, 0],
  ['spironolactone', 'سبيروميلا', 5_250, 3_900, 2, 12, 'A-08', 'cardio', 0, 1.5, 1, 20],
  ['ciprofloxacin', 'سيبرولوما', 4_500, 3_250, 1, 15, 'C-04', 'abx', 0, 2.4, 2, 0],
  ['calcium', 'كالزيميرا', 7_500, 5_500, 3, 15, 'F-02', 'supp', 1, 2.8, 2, 0],
  ['salbutamol', 'سالبوميرا', 5_500, 4_000, 1, 12, 'G-01', 'resp', 1, 2.1, 0, 0],
  ['insulin', 'غلاروسيندا', 28_500, 26_250, 1, 8, 'FRIDGE', 'diab', 0, 1.2, 0, 15],
  ['tramadol', 'تراموفيرا', 5_000, 3_750, 2, 6, 'SAFE', 'pain', 0, 0.4, 2, 0],
  ['cetirizine', 'سيتروليندا', 3_250, 2_250, 1, 20, 'G-02', 'resp', 1, 4.2, 1, 0],
  ['para120s', 'بارنوفيلا أطفال', 2_000, 1_400, 1, 20, 'H-01', 'pain', 1, 4.6, 1, 0],
  ['amox250s', 'أموكسورونا', 4_500, 3_300, 1, 12, 'H-02', 'abx', 0, 2.3, 0, 0],
  ['ibu100s', 'إيبوزيلدا أطفال', 2_750, 1_900, 1, 15, 'H-03', 'pain', 0, 2.6, 1, 0],
  ['ceftri1g', 'سيفتوريمزا', 3_500, 2_500, 1, 20, 'C-07', 'abx', 0, 3.2, 2, 0],
  ['hydrocortisone', 'هيدروميليا', 2_750, 2_000, 1, 10, 'J-01', 'resp', 0, 1.1, 2, 12],
]

/** In packs. The sample day is 9 November 2026. */
const batches: Record<string, [no: string, expiry: string, packs: number][]> = {
  warfarin: [
    ['W2291', '2027-04', 28],
    ['W2318', '2027-11', 14],
  ],
  aspirin: [['AS4407', '2028-02', 120]],
  ibuprofen: [
    ['B1180', '2027-11', 46],
    ['B1204', '2028-05', 30],
  ],
  paracetamol: [
    ['P0932', '2027-08', 84],
    ['P0977', '2028-06', 120],
  ],
  amoxiclav: [['K5513', '2027-06', 16]],
  clarithromycin: [
    ['CL208', '2026-12', 5],
    ['CL231', '2027-10', 14],
  ],
  simvastatin: [['SV770', '2027-09', 13]],
  omeprazole: [
    ['M0417', '2027-08', 38],
    ['M0452', '2028-03', 24],
  ],
  clopidogrel: [['CP611', '2027-12', 27]],
  metformin: [
    ['MF302', '2027-05', 41],
    ['MF339', '2028-04', 60],
  ],
  lisinopril: [['LS815', '2028-01', 61]],
  spironolactone: [['SP126', '2027-07', 7]],
  ciprofloxacin: [['CX904', '2027-03', 33]],
  calcium: [
    ['CA118', '2027-01', 9],
    ['CA140', '2028-07', 25],
  ],
  salbutamol: [['SB553', '2027-10', 26]],
  // None left to sell: a prescription of today waits for the order.
  insulin: [['G7640', '2026-10', 2]],
  tramadol: [['T3306', '2028-02', 14]],
  cetirizine: [
    ['CT071', '2026-09', 4],
    ['CT098', '2027-12', 52],
  ],
  para120s: [['PS216', '2027-09', 47]],
  amox250s: [
    ['AX330', '2026-11', 6],
    ['AX351', '2027-08', 18],
  ],
  ibu100s: [['IS447', '2027-06', 31]],
  ceftri1g: [['CF682', '2028-01', 64]],
  hydrocortisone: [['HC159', '2027-04', 8]],
}

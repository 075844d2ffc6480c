// A list of medicines by barcode, as the sample pharmacy's item form finds them. The barcodes are invented.
import type { Pair } from '../../wording/pair.rules.ts'
import type { CategoryKey } from '../core/constants.rules.ts'
import { inStoreBarcode } from './barcode.ts'

/**
 * One medicine as sampleMaster builds it from a row of the table below. Fields that a row leaves
 * out are filled in there, so a reader gets a value for each of them.
 */
export interface MasterRecord {
  /**
   * Worked out from the row's place in the table, not stored with it.
   */
  bc: string
  brand: string
  /** The generic name. */
  gen: Pair
  /**
   * Empty where a single strength makes no sense, as for the vitamins.
   */
  str: string
  /** The number of the pack unit. */
  unit: number
  /** The maker's id. */
  co: string
  /**
   * A category key, or empty for a medicine that fits none, such as the eye drops and the skin
   * cream.
   */
  cat: string
  /** In a pack; 0 when it isn't known. */
  strips: number
  /**
   * True only where the row says 1; a row that stops earlier counts as sold without a
   * prescription.
   */
  rx: boolean
}

/**
 * The rows count up from here in steps of 113: the first gets 700001, the second 700114, the last
 * of the 24 gets 702600. The sample stock counts from 1041 in steps of 37, so the two lists hand
 * different numbers to inStoreBarcode.
 */
const FIRST_BARCODE = 700_001

/**
 * Makes new records at each call, so a caller may change what it gets. The table stands further
 * down as a constant, which works because it is read only when this is called, after the module
 * has loaded.
 */
export const sampleMaster = (): MasterRecord[] =>
  medicines.map(([brand, ar, en, str, co, cat, strips, rx = 0, unit = 0], place) => ({
    ...{ bc: inStoreBarcode(FIRST_BARCODE + 113 * place), brand, gen: [ar, en], str, unit, co, cat, strips },
    rx: rx === 1,
  }))

/**
 * The columns are told apart by position alone, in the order in which sampleMaster takes them
 * apart. Only the last two may be left out, so a row that names a unit must also say 0 or 1 for
 * the prescription, as the one with unit 8 does.
 */
type Row = [
  brand: string,
  ar: string,
  en: string,
  strength: string,
  company: string,
  category: CategoryKey | '',
  strips: number,
  onPrescription?: 0 | 1,
  unit?: number,
]

/**
 * Add new rows at the end: a row put in between moves each later one a place on and so changes its
 * barcode.
 */
const medicines: Row[] = [
  ['Nexium', 'إيزوميبرازول', 'Esomeprazole', '40 mg', 'az', 'gi', 2, 1],
  ['Norvasc', 'أملوديبين', 'Amlodipine', '5 mg', 'pfizer', 'cardio', 3, 1],
  ['Daflon', 'ديوسمين وهسبيريدين', 'Diosmin / hesperidin', '500 mg', 'servier', 'cardio', 0],
  ['Fucidin', 'حمض الفوسيديك', 'Fusidic acid', '2%', 'leo', '', 1, 0, 8],
  ['Augmentin', 'أموكسيسيلين/كلافولانات', 'Amoxicillin/clavulanate', '1 g', 'gsk', 'abx', 2, 1],
  ['Panadol', 'باراسيتامول', 'Paracetamol', '500 mg', 'haleon', 'pain', 2],
  ['Ventolin', 'سالبوتامول', 'Salbutamol', '100 mcg', 'gsk', 'resp', 1, 1, 6],
  ['Lipitor', 'أتورفاستاتين', 'Atorvastatin', '20 mg', 'pfizer', 'cardio', 3, 1],
  ['Glucophage', 'ميتفورمين', 'Metformin', '850 mg', 'merck', 'diab', 3, 1],
  ['Plavix', 'كلوبيدوغريل', 'Clopidogrel', '75 mg', 'sanofi', 'cardio', 2, 1],
  ['Concor', 'بيسوبرولول', 'Bisoprolol', '5 mg', 'merck', 'cardio', 3, 1],
  ['Brufen', 'إيبوبروفين', 'Ibuprofen', '400 mg', 'abbott', 'pain', 3],
  ['Voltaren', 'ديكلوفيناك', 'Diclofenac', '50 mg', 'novartis', 'pain', 2, 1],
  ['Zyrtec', 'سيتريزين', 'Cetirizine', '10 mg', 'ucb', 'resp', 1],
  ['Xarelto', 'ريفاروكسابان', 'Rivaroxaban', '20 mg', 'bayer', 'cardio', 2, 1],
  ['Crestor', 'روسوفاستاتين', 'Rosuvastatin', '10 mg', 'az', 'cardio', 2, 1],
  ['Lasix', 'فوروسيميد', 'Furosemide', '40 mg', 'sanofi', 'cardio', 2, 1],
  ['Amaryl', 'غليميبيريد', 'Glimepiride', '2 mg', 'sanofi', 'diab', 2, 1],
  ['Januvia', 'سيتاغليبتين', 'Sitagliptin', '100 mg', 'msd', 'diab', 2, 1],
  ['Flagyl', 'ميترونيدازول', 'Metronidazole', '500 mg', 'sanofi', 'abx', 2, 1],
  ['Klacid', 'كلاريثروميسين', 'Clarithromycin', '500 mg', 'abbott', 'abx', 2, 1],
  ['Zinnat', 'سيفوروكسيم', 'Cefuroxime', '500 mg', 'gsk', 'abx', 1, 1],
  ['Tobradex', 'توبراميسين/ديكساميثازون', 'Tobramycin/dexamethasone', '0.3% / 0.1%', 'novartis', '', 1, 1, 7],
  ['Supradyn', 'فيتامينات ومعادن', 'Vitamins and minerals', '', 'bayer', 'supp', 3],
]

/** The makers of the sample pharmacy's own medicines. */
export const sampleMakers: Readonly<Record<string, string>> = {
  ...{ warfarin: 'bms', paracetamol: 'gsk', insulin: 'sanofi', aspirin: 'bayer', ibuprofen: 'abbott' },
  ...{ amoxiclav: 'gsk', clarithromycin: 'abbott', simvastatin: 'msd', omeprazole: 'az', clopidogrel: 'sanofi' },
  ...{ metformin: 'merck', lisinopril: 'az', spironolactone: 'pfizer', ciprofloxacin: 'bayer' },
  ...{ salbutamol: 'gsk', cetirizine: 'ucb', amox250s: 'hikma', ceftri1g: 'roche' },
}

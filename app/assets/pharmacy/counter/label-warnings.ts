import type { Pair } from '../../wording/pair.rules.ts'

/** Printed on the dose labels of the sample pharmacy, by drug id. */
export const labelWarnings: Partial<Record<string, Pair>> = {
  tramadol: ['قد يسبب النعاس. لا تقُد السيارة.', 'May cause drowsiness. Do not drive.'],
  cetirizine: ['قد يسبب النعاس', 'May cause drowsiness'],
  insulin: ['يُحفظ في الثلاجة ولا يُجمّد', 'Keep in the fridge, do not freeze'],
  amox250s: ['يُحفظ في الثلاجة. رجّ القنينة قبل الاستعمال.', 'Keep in the fridge. Shake the bottle before use.'],
  ibu100s: ['رجّ القنينة قبل الاستعمال', 'Shake the bottle before use'],
  ciprofloxacin: ['لا يؤخذ مع الحليب أو مضادات الحموضة', 'Do not take with milk or antacids'],
  warfarin: ['لا تأخذ مسكّناً دون سؤال الصيدلي', 'Ask the pharmacist before taking a painkiller'],
}

import type { Pair } from '../../wording/pair.rules.ts'
import { norm } from '../../wording/search.rules.ts'

/** Offered for the city of a workplace, which may be any other text. */
const CITIES: readonly Pair[] = [
  ['بغداد', 'Baghdad'],
  ['البصرة', 'Basra'],
  ['الموصل', 'Mosul'],
  ['أربيل', 'Erbil'],
  ['النجف', 'Najaf'],
  ['كربلاء', 'Karbala'],
  ['السليمانية', 'Sulaymaniyah'],
  ['كركوك', 'Kirkuk'],
  ['الحلة', 'Hilla'],
  ['الناصرية', 'Nasiriyah'],
  ['العمارة', 'Amarah'],
  ['الديوانية', 'Diwaniyah'],
  ['الكوت', 'Kut'],
  ['الرمادي', 'Ramadi'],
  ['بعقوبة', 'Baqubah'],
  ['السماوة', 'Samawah'],
  ['دهوك', 'Duhok'],
  ['تكريت', 'Tikrit'],
  ['الفلوجة', 'Fallujah'],
  ['سامراء', 'Samarra'],
]

/** Those that begin so in either language, also without the article. */
export function citiesLike(typed: string) {
  const start = norm(typed)
  return CITIES.filter((city) =>
    city.some((name) => [norm(name), norm(name).replace(/^ال/, '')].some((form) => form.startsWith(start))),
  )
}

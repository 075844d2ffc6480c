import type { Pair } from '../../wording/pair.rules.ts'

/** The specialties of a clinic: what is stored, and how it reads. */
export const SPECIALTIES: readonly [code: string, name: Pair][] = [
  ['gp', ['طب عام / طب الأسرة', 'General / family practice']],
  ['im', ['الباطنية', 'Internal medicine']],
  ['ped', ['طب الأطفال', 'Paediatrics']],
  ['obg', ['النسائية والتوليد', 'Obstetrics & gynaecology']],
  ['oph', ['طب العيون', 'Ophthalmology']],
  ['ent', ['الأنف والأذن والحنجرة', 'ENT']],
  ['derm', ['الأمراض الجلدية', 'Dermatology']],
  ['card', ['أمراض القلب', 'Cardiology']],
  ['orth', ['الكسور والمفاصل', 'Orthopaedics']],
  ['neuro', ['الأمراض العصبية', 'Neurology']],
  ['psych', ['الطب النفسي', 'Psychiatry']],
  ['uro', ['المجاري البولية', 'Urology']],
  ['neph', ['أمراض الكلى', 'Nephrology']],
  ['endo', ['الغدد الصماء والسكري', 'Endocrinology & diabetes']],
  ['gi', ['الجهاز الهضمي والكبد', 'Gastroenterology & hepatology']],
  ['chest', ['الأمراض الصدرية', 'Chest / pulmonology']],
  ['rheum', ['الروماتيزم والمفاصل', 'Rheumatology']],
  ['surg', ['الجراحة العامة', 'General surgery']],
  ['dent', ['طب الأسنان', 'Dentistry']],
  ['physio', ['العلاج الطبيعي', 'Physiotherapy']],
  ['onc', ['الأورام', 'Oncology']],
  ['nutr', ['التغذية', 'Nutrition / dietetics']],
  ['plast', ['جراحة التجميل والتقويم', 'Plastic & cosmetic surgery']],
]

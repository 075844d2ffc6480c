// The makers of medicines that an item may name.
import type { Language, Pair } from '../../wording/pair.rules.ts'
import { half } from '../../wording/pair.rules.ts'

export interface Company {
  id: string
  name: Pair
  /** The code of its country. */
  cn: string
}

export type Companies = ReturnType<typeof createCompanies>

/**
 * Every call starts a list of its own from the table below, so makers added later never get into
 * the table. The language is passed as a function and asked at each use: names follow a switch
 * without the list being built again.
 */
export function createCompanies({ language, now }: { language: () => Language; now: () => number }) {
  const COMPANIES: Company[] = companies.map(([id, cn, ar, en]) => ({ id, name: [ar, en], cn }))
  const nameOf = ({ name }: Company) => half(name, language())
  const isSame = (one: string, other: string) => one.toLowerCase() === other.toLowerCase()

  return {
    COMPANIES,
    // Empty for an item without a maker and also for an id that isn't in the list, so that callers
    // can print the answer as it is.
    coName(id: string | undefined) {
      const company = id ? COMPANIES.find((each) => each.id === id) : undefined
      return company ? nameOf(company) : ''
    },
    // A code without an entry gives an empty name instead of failing.
    countryOf: ({ cn }: Company) => half(COUNTRIES[cn] ?? ['', ''], language()),
    /** All of them without a text. */
    findCompanies: (typed: string) =>
      COMPANIES.filter(({ name }) => name.join(' ').toLowerCase().includes(typed.trim().toLowerCase())),
    // Takes only the full name in the current language, in capitals or not, whereas findCompanies
    // looks for a part in both languages. With English on, "hikma " finds Hikma but "hik" finds
    // nothing.
    companyNamed: (typed: string) => COMPANIES.find((company) => isSame(nameOf(company), typed.trim())),
    // Doesn't look whether the name exists already: ask companyNamed first. The one name serves
    // for both languages, and the country is set to Iraq because none is asked for.
    addCompany(name: string): Company {
      // The id is the time in base 36 after a c: a time of 1000 would give "crs".
      const company: Company = { id: `c${now().toString(36)}`, name: [name, name], cn: 'iq' }
      COMPANIES.push(company)
      return company
    },
  }
}

/**
 * Partial, so that the compiler makes every lookup allow for a missing code.
 */
const COUNTRIES: Partial<Record<string, Pair>> = {
  iq: ['العراق', 'Iraq'],
  jo: ['الأردن', 'Jordan'],
  ae: ['الإمارات', 'UAE'],
  sa: ['السعودية', 'Saudi Arabia'],
  eg: ['مصر', 'Egypt'],
  tr: ['تركيا', 'Turkey'],
  us: ['أمريكا', 'USA'],
  uk: ['بريطانيا', 'UK'],
  fr: ['فرنسا', 'France'],
  ch: ['سويسرا', 'Switzerland'],
  de: ['ألمانيا', 'Germany'],
  dk: ['الدنمارك', 'Denmark'],
  in: ['الهند', 'India'],
  si: ['سلوفينيا', 'Slovenia'],
  hu: ['المجر', 'Hungary'],
  be: ['بلجيكا', 'Belgium'],
}

/**
 * Searches list the makers in this order. An id must stay as it is once items refer to it, or
 * coName finds no name for them. A new country code needs its entry in COUNTRIES too, or the
 * country shows as empty.
 */
const companies: readonly (readonly [id: string, country: string, ar: string, en: string])[] = [
  ['pioneer', 'iq', 'بايونير', 'Pioneer'],
  ['sdi', 'iq', 'أدوية سامراء', 'SDI Samarra'],
  ['awa', 'iq', 'أواميديكا', 'Awamedica'],
  ['kindi', 'iq', 'الكندي', 'Al-Kindi'],
  ['hikma', 'jo', 'الحكمة', 'Hikma'],
  ['dad', 'jo', 'دار الدواء', 'Dar Al Dawa'],
  ['jpm', 'jo', 'الأردنية لإنتاج الأدوية', 'JPM'],
  ['msp', 'jo', 'إم إس فارما', 'MS Pharma'],
  ['julphar', 'ae', 'جلفار', 'Julphar'],
  ['neo', 'ae', 'نيوفارما', 'Neopharma'],
  ['spimaco', 'sa', 'الدوائية', 'SPIMACO'],
  ['tabuk', 'sa', 'تبوك', 'Tabuk'],
  ['jamjoom', 'sa', 'جمجوم فارما', 'Jamjoom Pharma'],
  ['eipico', 'eg', 'إيبيكو', 'EIPICO'],
  ['amoun', 'eg', 'آمون', 'Amoun'],
  ['pharco', 'eg', 'فاركو', 'Pharco'],
  ['abdi', 'tr', 'عبدي إبراهيم', 'Abdi Ibrahim'],
  ['bilim', 'tr', 'بيليم', 'Bilim'],
  ['deva', 'tr', 'ديفا', 'Deva'],
  ['nobel', 'tr', 'نوبل', 'Nobel'],
  ['pfizer', 'us', 'فايزر', 'Pfizer'],
  ['msd', 'us', 'إم إس دي', 'MSD'],
  ['abbott', 'us', 'أبوت', 'Abbott'],
  ['bms', 'us', 'بريستول مايرز سكويب', 'Bristol Myers Squibb'],
  ['lilly', 'us', 'إيلي ليلي', 'Eli Lilly'],
  ['gsk', 'uk', 'جي إس كي', 'GSK'],
  ['az', 'uk', 'أسترازينيكا', 'AstraZeneca'],
  ['haleon', 'uk', 'هاليون', 'Haleon'],
  ['reckitt', 'uk', 'ريكيت', 'Reckitt'],
  ['sanofi', 'fr', 'سانوفي', 'Sanofi'],
  ['servier', 'fr', 'سيرفييه', 'Servier'],
  ['novartis', 'ch', 'نوفارتيس', 'Novartis'],
  ['roche', 'ch', 'روش', 'Roche'],
  ['sandoz', 'ch', 'ساندوز', 'Sandoz'],
  ['bayer', 'de', 'باير', 'Bayer'],
  ['merck', 'de', 'ميرك', 'Merck'],
  ['bi', 'de', 'بورينغر إنغلهايم', 'Boehringer Ingelheim'],
  ['stada', 'de', 'ستادا', 'STADA'],
  ['novo', 'dk', 'نوفو نورديسك', 'Novo Nordisk'],
  ['leo', 'dk', 'ليو فارما', 'LEO Pharma'],
  ['ucb', 'be', 'يو سي بي', 'UCB'],
  ['sun', 'in', 'صن فارما', 'Sun Pharma'],
  ['cipla', 'in', 'سيبلا', 'Cipla'],
  ['drl', 'in', 'د. ريديز', 'Dr. Reddy’s'],
  ['ajanta', 'in', 'أجانتا', 'Ajanta'],
  ['krka', 'si', 'كركا', 'Krka'],
  ['richter', 'hu', 'غيديون ريختر', 'Gedeon Richter'],
]

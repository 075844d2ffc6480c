// Drugs that act on each other. Within one severity, a check reports them in this order.

export type InteractionSeverity = 'contra' | 'major' | 'moderate' | 'minor'

/**
 * Each pair stands in the table once and in one order only: aspirin is `b` beside warfarin but `a`
 * beside ibuprofen. A lookup therefore has to try both orders, and a new row mustn't repeat a pair
 * the other way round.
 */
export interface InteractionRow {
  a: string
  b: string
  /**
   * The strings don't sort by gravity: alphabetically 'minor' comes before 'moderate'. Ranking
   * needs an order of its own, such as that of the type: contra, major, moderate, minor.
   */
  sev: InteractionSeverity
  /**
   * Both languages are required, so a row with only one doesn't compile. Nothing compares the two
   * texts, though: a changed figure, such as the 2 and 6 hours between ciprofloxacin and calcium,
   * has to be changed in both.
   */
  ar: Advice
  en: Advice
  /** The drug to leave out and the one to give instead. */
  alt?: Swap | null
}

/** The effect, and what to do. */
export interface Advice {
  e: string
  /**
   * Says what the severity alone can't. Two 'moderate' rows may ask for different things:
   * clopidogrel with aspirin is dispensed if the prescriber intends it, while ciprofloxacin and
   * calcium are taken hours apart.
   */
  m: string
}

/**
 * Advice in a form that code can act on. It is set only where one ingredient simply takes the
 * place of another; the row of clopidogrel and omeprazole names pantoprazole in its text alone and
 * has no swap.
 */
export interface Swap {
  /**
   * Has to be one of the two names of the row that carries the swap, spelled in the same way.
   */
  drop: string
  /**
   * The substitute can have a row of its own. Swapping ibuprofen for paracetamol beside warfarin
   * turns a 'major' pair into a 'minor' one, not into none.
   */
  add: string
}

/**
 * One object shared by the five ibuprofen rows, and by the tables of all calls. Changing it
 * through one row would change it everywhere, so treat it as read-only.
 */
const PARACETAMOL: Swap = { drop: 'ibuprofen', add: 'paracetamol' }

/**
 * A function rather than a constant: each call builds a new array with new rows, so a caller can
 * add or edit rows without touching another's table; only the shared swap is the same object. The
 * place of a row matters. For warfarin, aspirin and ibuprofen together, the table gives warfarin
 * with aspirin, then warfarin with ibuprofen, both 'major', and then aspirin with ibuprofen,
 * 'moderate'. Put a new row among those of its severity, where it should be reported.
 */
export const baseInteractions = (): InteractionRow[] => [
  {
    a: 'simvastatin',
    b: 'clarithromycin',
    sev: 'contra',
    ar: {
      e: 'يرفع كلاريثروميسين مستوى سيمفاستاتين بشدة، مع خطر اعتلال العضلات وانحلالها.',
      m: 'لا يُجمع بينهما. أوقف سيمفاستاتين طوال مدة العلاج، أو اختر مضاداً حيوياً آخر مع الطبيب.',
    },
    en: {
      e: 'Clarithromycin markedly raises simvastatin levels — risk of myopathy and rhabdomyolysis.',
      m: 'Do not combine. Suspend simvastatin for the duration of treatment, or choose another antibiotic with the prescriber.',
    },
  },
  {
    a: 'warfarin',
    b: 'aspirin',
    sev: 'major',
    ar: {
      e: 'يزيد خطر النزف بشدة، وخاصة النزف الهضمي.',
      m: 'لا تصرفهما إلا إذا قصد الطبيب الجمع بينهما؛ راقب INR وعلامات النزف.',
    },
    en: {
      e: 'Markedly increases bleeding risk, especially gastrointestinal bleeding.',
      m: 'Dispense only if the combination is intended by the prescriber; monitor INR and signs of bleeding.',
    },
  },
  {
    a: 'warfarin',
    b: 'ibuprofen',
    sev: 'major',
    ar: {
      e: 'تزيد مضادات الالتهاب اللاستيرويدية خطر النزف الهضمي مع وارفارين.',
      m: 'تجنّب الجمع. باراسيتامول هو المسكّن المفضّل.',
    },
    en: {
      e: 'NSAIDs increase the risk of gastrointestinal bleeding with warfarin.',
      m: 'Avoid the combination. Paracetamol is the preferred analgesic.',
    },
    alt: PARACETAMOL,
  },
  {
    a: 'warfarin',
    b: 'clarithromycin',
    sev: 'major',
    ar: {
      e: 'يثبط كلاريثروميسين استقلاب وارفارين، فيرتفع INR وخطر النزف.',
      m: 'راقب INR أثناء العلاج وبعده، أو اختر مضاداً حيوياً آخر.',
    },
    en: {
      e: 'Clarithromycin inhibits warfarin metabolism, raising INR and bleeding risk.',
      m: 'Monitor INR during and after the course, or choose an alternative antibiotic.',
    },
  },
  {
    a: 'warfarin',
    b: 'clopidogrel',
    sev: 'major',
    ar: {
      e: 'الجمع بين مضاد تخثر ومضاد صفيحات يزيد خطر النزف.',
      m: 'لا تصرفهما إلا بتأكيد الطبيب؛ راقب علامات النزف.',
    },
    en: {
      e: 'Combining an anticoagulant with an antiplatelet increases bleeding risk.',
      m: 'Dispense only with prescriber confirmation; monitor for bleeding.',
    },
  },
  {
    a: 'warfarin',
    b: 'ciprofloxacin',
    sev: 'moderate',
    ar: { e: 'قد يرفع سيبروفلوكساسين قيمة INR ويزيد خطر النزف.', m: 'راقب INR في الأيام الأولى من العلاج.' },
    en: {
      e: 'Ciprofloxacin may raise INR and increase bleeding risk.',
      m: 'Monitor INR during the first days of treatment.',
    },
  },
  {
    a: 'aspirin',
    b: 'ibuprofen',
    sev: 'moderate',
    ar: {
      e: 'قد يُضعف إيبوبروفين أثر الجرعة المنخفضة من أسبرين في حماية القلب، ويزيد تهيّج المعدة.',
      m: 'باعد بين الجرعتين أو استعمل مسكّناً آخر.',
    },
    en: {
      e: 'Ibuprofen may blunt the cardioprotective effect of low-dose aspirin and adds GI irritation.',
      m: 'Separate the doses or use an alternative analgesic.',
    },
    alt: PARACETAMOL,
  },
  {
    a: 'clopidogrel',
    b: 'aspirin',
    sev: 'moderate',
    ar: {
      e: 'أثر مزدوج ضد الصفيحات: يُستعمل علاجياً لكنه يزيد خطر النزف.',
      m: 'اصرفهما إذا قصد الطبيب الجمع بينهما (علاج مزدوج).',
    },
    en: {
      e: 'Dual antiplatelet effect — used therapeutically but increases bleeding risk.',
      m: 'Dispense if the combination is intended by the prescriber (dual therapy).',
    },
  },
  {
    a: 'clopidogrel',
    b: 'ibuprofen',
    sev: 'moderate',
    ar: { e: 'يزيد خطر النزف الهضمي.', m: 'باراسيتامول هو المسكّن المفضّل.' },
    en: { e: 'Increases the risk of gastrointestinal bleeding.', m: 'Paracetamol is the preferred analgesic.' },
    alt: PARACETAMOL,
  },
  {
    a: 'clopidogrel',
    b: 'omeprazole',
    sev: 'moderate',
    ar: {
      e: 'يقلل أوميبرازول تفعيل كلوبيدوغريل (CYP2C19) وقد يُضعف أثره.',
      m: 'يُفضّل مثبط آخر لمضخة البروتون مثل بانتوبرازول.',
    },
    en: {
      e: 'Omeprazole reduces activation of clopidogrel (CYP2C19) and may weaken its effect.',
      m: 'Prefer an alternative PPI such as pantoprazole.',
    },
  },
  {
    a: 'lisinopril',
    b: 'spironolactone',
    sev: 'moderate',
    ar: { e: 'خطر ارتفاع بوتاسيوم الدم.', m: 'راقب البوتاسيوم ووظائف الكلى دورياً.' },
    en: { e: 'Risk of hyperkalaemia.', m: 'Monitor potassium and renal function periodically.' },
  },
  {
    a: 'lisinopril',
    b: 'ibuprofen',
    sev: 'moderate',
    ar: {
      e: 'قد يُضعف خفض ضغط الدم ويزيد خطر تضرر الكلى.',
      m: 'أقصر مدة ممكنة مع مراقبة ضغط الدم، أو استعمل باراسيتامول.',
    },
    en: {
      e: 'May reduce the antihypertensive effect and increase the risk of renal impairment.',
      m: 'Shortest possible course with blood-pressure monitoring, or use paracetamol.',
    },
    alt: PARACETAMOL,
  },
  {
    a: 'spironolactone',
    b: 'ibuprofen',
    sev: 'moderate',
    ar: { e: 'يُضعف أثر المدرّ ويزيد خطر ارتفاع بوتاسيوم الدم.', m: 'تجنّب الاستعمال الطويل؛ يُفضّل باراسيتامول.' },
    en: {
      e: 'Reduces the diuretic effect and increases the risk of hyperkalaemia.',
      m: 'Avoid prolonged use; paracetamol is preferred.',
    },
    alt: PARACETAMOL,
  },
  {
    a: 'ciprofloxacin',
    b: 'calcium',
    sev: 'moderate',
    ar: {
      e: 'يقلل الكالسيوم امتصاص سيبروفلوكساسين.',
      m: 'يؤخذ سيبروفلوكساسين قبل الكالسيوم بساعتين أو بعده بست ساعات.',
    },
    en: {
      e: 'Calcium reduces the absorption of ciprofloxacin.',
      m: 'Take ciprofloxacin 2 hours before or 6 hours after calcium.',
    },
  },
  {
    a: 'warfarin',
    b: 'paracetamol',
    sev: 'minor',
    ar: {
      e: 'قد يرفع الاستعمال المنتظم بجرعات عالية لعدة أيام قيمة INR قليلاً.',
      m: 'آمن لمدة قصيرة؛ راقب INR عند الاستعمال الطويل.',
    },
    en: {
      e: 'Regular high-dose use for several days may slightly raise INR.',
      m: 'Safe for short-term use; monitor INR with prolonged use.',
    },
  },
]

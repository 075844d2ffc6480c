// What keeps this workplace's data from being saved or from reaching its other devices, a line for each kind of trouble.
import type { Pair } from '../../wording/pair.rules.ts'
import { nameOf } from './names.rules.ts'

export interface Problem {
  /** The kind. */
  k: string
  sev: 'danger' | 'warn' | 'info'
  /** How many things the line counts; 1 for a state. */
  n: number
  text: Pair
  /** What it means and what to do. */
  help: Pair
}

/** How the page, its shell and its cloud client stand. */
export interface Situation {
  /** The disk takes nothing more. */
  isFull: boolean
  /** A change is not saved, for whatever reason. */
  isUnsaved: boolean
  /** Records that the server refused. */
  refused: number
  /** Network records that it refused. */
  refusedNet: number
  /** What waits for the server, and when its oldest record was made; absent where there is no server. */
  waiting?: { count: number; since: number } | undefined
  /** Milliseconds since 1970, like all times. */
  now: number
  /** Minutes by which the server's clock is ahead; null where it isn't known. */
  skew: number | null
  lan?: LanFigures | undefined
  /** Records that arrived and were set aside. */
  aside: number
}

/** How this PC stands with the others on the local network. */
export interface LanFigures {
  clock?: LanClock
  /** Records dated after this PC's clock. */
  held?: { count: number }
  /** Records too large for the network, and some of them by collection and key. */
  tooBig?: { count: number; list: { c: string; k: string }[] }
  /** PCs turned away for their old version. */
  oldRefused?: { device: string; name?: string }[]
  /** Another PC took this one out of its offline workplace. */
  pcs?: { removedMe?: { by?: string } | null } | null
}

interface LanClock {
  /** It differs from another PC's. */
  warn: boolean
  /** The largest difference. */
  minutes?: number
  /** That PC's name. */
  with?: string
  /** It can't measure the whole difference. */
  atLeast?: boolean
  dir?: 'ahead' | 'behind'
  /** Most of the other PCs agree against this one. */
  mine?: boolean
}

const LONG_AGO = 3 * 24 * 3_600_000
/** Minutes. */
const WRONG_CLOCK = 5
const SOME_RECORDS = 3
const SOME_PCS = 5
const LONGEST_NAME = 60

export const listProblems = (page: Situation): Problem[] => [
  ...ownProblems(page),
  ...lanProblems(page.lan),
  ...asideProblem(page),
]

/** What somebody should see to. */
export const isUrgent = ({ sev }: Problem) => sev !== 'info'

function* ownProblems({ isFull, isUnsaved, refused, refusedNet, waiting, now, skew }: Situation) {
  if (isFull) {
    yield line('full', 'danger', 1, {
      text: [
        'القرص ممتلئ — آخر التغييرات لم تُحفظ على هذا الحاسوب',
        'The disk is full — the last changes are not saved on this PC',
      ],
      help: [
        'أفرغ مساحة ولا تغلق البرنامج حتى يختفي هذا السطر.',
        'Free some space and do not close the app until this line is gone.',
      ],
    })
  } else if (isUnsaved) {
    yield line('save', 'danger', 1, {
      text: ['تعذّر حفظ آخر التغييرات على هذا الحاسوب', 'The last changes could not be saved on this PC'],
      help: [
        'يُعاد الحفظ كل بضع ثوانٍ. لا تغلق البرنامج حتى يختفي هذا السطر.',
        'Saving is tried again every few seconds. Do not close the app until this line is gone.',
      ],
    })
  }
  if (refused) {
    yield line('bad', 'warn', refused, {
      text: [`سجلات رفضها الخادم: ${refused}`, `Records the server refused: ${refused}`],
      help: [
        'محفوظة هنا ولم تصل إلى بقية الأجهزة. غالباً لا يملك هذا الحساب صلاحيتها.',
        'Kept here; the other devices do not have them. Usually this account is not allowed to make them.',
      ],
    })
  }
  if (refusedNet) {
    yield line('net', 'warn', refusedNet, {
      text: [
        `وصفات أو رسائل رفضها الخادم: ${refusedNet}`,
        `Prescriptions or messages the server refused: ${refusedNet}`,
      ],
      help: [
        'غالباً أخذها مكان آخر أو أُلغيت. تظهر هنا نسخة ما كُتب على هذا الجهاز.',
        'Usually another place took them or they were cancelled. The copy written on this device is kept here.',
      ],
    })
  }
  if (waiting && now - waiting.since > LONG_AGO) {
    yield line('wait', 'warn', waiting.count, {
      text: [`تغييرات لم تُرسل منذ أكثر من 3 أيام: ${waiting.count}`, `Not sent for more than 3 days: ${waiting.count}`],
      help: [
        'صِل الجهاز بالإنترنت. لا تعِد تثبيت ويندوز قبل ذلك.',
        'Connect to the internet. Do not reinstall Windows before that.',
      ],
    })
  }
  if (skew !== null && Math.abs(skew) >= WRONG_CLOCK) {
    const minutes = Math.abs(skew)
    const isSlow = skew > 0
    yield line('clock', 'warn', 1, {
      text: [
        `ساعة هذا الحاسوب ${isSlow ? 'متأخرة' : 'متقدمة'} ${minutes} دقيقة`,
        `This PC’s clock is ${minutes} minutes ${isSlow ? 'slow' : 'fast'}`,
      ],
      help: ['صحّح التاريخ والوقت والمنطقة (بغداد) في ويندوز.', 'Correct the date, time and zone (Baghdad) in Windows.'],
    })
  }
}

function* lanProblems({ clock, held, tooBig, oldRefused = [], pcs }: LanFigures = {}) {
  if (clock?.warn) yield line('lanclock', 'warn', 1, wordClock(clock))
  if (held?.count) {
    yield line('lanheld', 'warn', held.count, {
      text: [
        `سجلات من حاسوب آخر تنتظر وقتها: ${held.count}`,
        `Records from another PC waiting for their time: ${held.count}`,
      ],
      help: [
        'مؤرخة بعد ساعة هذا الحاسوب. تظهر عندما يحين وقتها أو تُصحَّح الساعة.',
        'Dated after this PC’s clock. They appear when that time comes or the clock is corrected.',
      ],
    })
  }
  if (tooBig?.count) {
    const records = tooBig.list.slice(0, SOME_RECORDS).map(({ c, k }) => ({ name: nameOf(c), key: k }))
    yield line('lanbig', 'warn', tooBig.count, {
      text: [
        `سجل كبير جداً لم يُرسل إلى الحواسيب الأخرى: ${tooBig.count}`,
        `Too large to send to the other PCs: ${tooBig.count}`,
      ],
      help: [
        records.map(({ name, key }) => `${name[0]} ${key}`).join('، '),
        records.map(({ name, key }) => `${name[1]} ${key}`).join(', '),
      ],
    })
  }
  if (oldRefused.length) {
    const names = oldRefused.slice(0, SOME_PCS).map(({ name, device }) => name || device)
    yield line('lanold', 'warn', oldRefused.length, {
      text: [`حدّث دورفاني على: ${names.join('، ')}`, `Update Dorvani on: ${names.join(', ')}`],
      help: [
        'نسخته أقدم من المسموح فلا يتبادل السجلات مع هذا الحاسوب.',
        'Its version is older than allowed, so it does not exchange records with this PC.',
      ],
    })
  }
  if (pcs?.removedMe) {
    const by = pcs.removedMe.by ? ` (${pcs.removedMe.by})` : ''
    yield line('lanout', 'danger', 1, {
      text: [`أُزيل هذا الحاسوب من مكان العمل${by}`, `This PC was taken out of the workplace${by}`],
      help: [
        'بياناته هنا كما هي، ولا يتبادل شيئاً مع بقية الحواسيب. يلزم إقرانه من جديد.',
        'Its data here is as it was; it exchanges nothing with the other PCs. It must be paired again.',
      ],
    })
  }
}

function wordClock({ minutes = 0, with: other = '', atLeast, dir, mine }: LanClock): Wording {
  const isAhead = dir === 'ahead'
  const difference = Math.abs(minutes)
  const name = other.slice(0, LONGEST_NAME)
  return {
    text: [
      `ساعة هذا الحاسوب ${isAhead ? 'متقدمة' : 'متأخرة'} ${atLeast ? 'على الأقل ' : ''}${difference} دقيقة عن «${name}»`,
      `This PC’s clock is ${atLeast ? 'at least ' : ''}${difference} minutes ${isAhead ? 'ahead of' : 'behind'} “${name}”`,
    ],
    help: mine
      ? ['صحّح التاريخ والوقت على هذا الحاسوب.', 'Correct the date and time on this PC.']
      : [
          'قارن الحاسوبين وصحّح التاريخ والوقت على الخاطئ منهما.',
          'Compare the two PCs and correct the date and time on the wrong one.',
        ],
  }
}

function* asideProblem({ aside: count }: Situation) {
  if (!count) return
  yield line('aside', 'info', count, {
    text: [`سجلات وصلت ولم تُعرض: ${count}`, `Records that arrived and are not shown: ${count}`],
    help: [
      'من حساب لا يملك صلاحيتها أو من نسخة أقدم. نسختها محفوظة.',
      'From an account that may not write them, or from an older version. Their copy is kept.',
    ],
  })
}

type Wording = Pick<Problem, 'text' | 'help'>

const line = (k: string, sev: Problem['sev'], n: number, wording: Wording): Problem => ({ k, sev, n, ...wording })

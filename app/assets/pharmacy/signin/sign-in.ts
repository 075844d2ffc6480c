// Who works on this PC and whose PIN approves what: joins the PIN pad and the change of user to the page's models.
import './signin.css'
import type {} from '../../cloud/boot.ts'
import type {} from '../../cloud/client/client.ts'
import type {} from '../../cloud/release.ts'
import { safeStorage as storage } from '../../cloud/safe-storage.ts'
import type {} from '../../org/org.ts'
import type {} from '../../settings/settings.ts'
import { on } from '../../shell/dispatch.ts'
import { offer } from '../../shell/offer.ts'
import type {} from '../../toolkit/toolkit.ts'
import { half, type Pair } from '../../wording/pair.rules.ts'
import type { Model } from '../core/model.ts'
import type {} from '../identity/identity.ts'
import type { Writers } from '../identity/writers.rules.ts'
import { addHandOver } from '../tills/hand-over.ts'
import { addChangeUser, type ChangeUser } from './change-user.ts'
import { addCounterSettings, counterSettings } from './counter-settings.ts'
import { createFirstPin } from './first-pin.rules.ts'
import { watchIdle } from './idle.ts'
import { createLock } from './lock.rules.ts'
import { addLockScreen, besidePeople } from './lock-screen.ts'
import { addPinPad } from './pin-pad.ts'
import type { PinRequests } from './pin-request.rules.ts'
import { createPins, type PinPeople, type StaffPins, VERIFIED } from './pins.rules.ts'
import { samplePins } from './sample.ts'
import { createUserSwitch, type UserSwitch } from './user-switch.rules.ts'
import type { Who } from './who.rules.ts'

type PinMembers = Pick<
  StaffPins,
  'PINS' | 'pinLog' | 'pinLeft' | 'pinMiss' | 'pinRight' | 'pinSay' | 'pinTry' | 'apprName' | 'apprAny' | 'lastAppr'
>

type WhoMembers = Pick<Who, 'opNow' | 'recWho' | 'whoName' | 'whoId' | 'firstName' | 'roleText' | 'discountCap'>

type CounterSettings = typeof counterSettings

type WriterMembers = Pick<Writers, 'isMgr' | 'isMgrUid' | 'pidOfUid' | 'mayName'>

/**
 * Typed from the modules that make the members, so a changed signature there reaches whoever calls
 * it through PH. The values come from the two offer calls in install.
 */
declare module '../../shell/ph.ts' {
  interface PageShell extends PinMembers, WhoMembers, WriterMembers, CounterSettings {
    askPin: PinRequests['askPin']
    switchUser: UserSwitch['switchUser']
    changeUser: ChangeUser['chOpen']
    lock: ReturnType<typeof createLock>
    /** Milliseconds since anybody touched a window of this PC. */
    idleFor(): number
  }
}

/** Milliseconds, and a little more. */
const FRAME = 20

/**
 * Builds the parts in the order in which they need each other: PINs, pad, user switch, change of
 * user, lock screen, lock. Where two need each other, one gets an arrow function that names a
 * const declared further down. Such an arrow must not run before install has passed that
 * declaration, or it throws.
 */
export function install(model: Model) {
  const { clock, session, devices, moves, who, writers, team } = model
  const { opNow, recWho, whoName, whoId, firstName, roleText, discountCap } = who
  const { isMgr, isMgrUid, pidOfUid, mayName } = writers
  offer({
    opNow,
    recWho,
    whoName,
    whoId,
    firstName,
    roleText,
    discountCap,
    isMgr,
    isMgrUid,
    pidOfUid,
    mayName,
    TEAM: team,
  })

  const { id: holder } = PHID
  const isShiftOpen = () => model.tills.shift.open
  const isHome = () => PH.scope === PH.HERE
  const isSample = !clock.real
  const { ses, endEntry, usersHere, actLog } = session
  const till = devices.here
  const time = clock.hm
  // Looks everything up at each call, since the session and the organisation change while the page
  // is open. Without ORG nobody is found by id.
  const people: PinPeople = {
    usersHere,
    person: (id) => ORG?.person(id),
    current: () => ses().who,
  }
  const toast = (text: Pair, kind?: 'info') => TAV.toast(half(text, TAV.lang), kind)
  const isWoman = (person: string) => ORG?.person(person)?.sex === 'f'

  const pins = createPins({
    ...{ isSample, storage, holder, people, till, time, actLog, toast },
    now: Date.now,
    // Read at each use and possibly undefined, so whoever hashes has to cope with there being no
    // hasher.
    hasher: () => globalThis.TAVPIN,
    samplePins: isSample ? samplePins() : {},
  })
  const firstPin = isSample
    ? undefined
    : createFirstPin({
        ...{ holder, pins, people, keep: keepPin },
        hasPin: TAVPIN.has,
        // The pad is made further down and itself takes firstPin's gate, so it is looked up only
        // when a PIN has to be chosen.
        choosePin: (ask) => pad.choosePin(ask),
        askPin: (ask) => askPin(ask),
      })
  // Before the pad, which keeps its keys from everybody after it.
  const idle = watchIdle(() => isShiftOpen() && lock(true))
  // The gate is set only for an offline account; in the sample firstPin is undefined, and so is
  // the gate.
  const pad = addPinPad({
    ...{ isSample, holder, pins, people, place: besidePeople, changed: () => lockScreen() },
    gate: globalThis.TAVACCOUNT?.offline ? firstPin?.pinGate : undefined,
  })
  const { askPin } = pad
  const userSwitch = createUserSwitch({
    ...{ isSample, ses, endEntry, pins, people, isShiftOpen, till, time, isWoman, actLog, toast },
    // Same unit, without this PC's own till: otherwise setWho could find the person on the very
    // till they are signing in to, and lock it.
    otherTills: () => devices.tillsOf(till().unit).filter(({ id }) => id !== till().id),
    // Keeps the till's other fields. If Pola leaves D2 at 20:30, moves.D2 gets who null, at 20:30
    // and locked pola.
    keepLocked({ id }, person, at) {
      moves[id] = { ...moves[id], who: null, at, locked: person }
    },
    quickRoles: () => PH.quickRoles(),
    orgLog: ([ar, en]) => ORG?.addLog('device', ar, en),
    // Told with the next redraw, so that a hand-over stays one publish.
    signedIn: () => showUser(),
  })
  addHandOver(model, { people, pins, isWoman, askPin, setWho: userSwitch.setWho })
  // PH.openHandover is read here and now, not when somebody clicks, so it has to be on PH before
  // this call.
  const { chOpen, chPick, peopleList } = addChangeUser({
    ...{ ses, till, people, isWoman, isShiftOpen, isHome, userSwitch, askPin },
    handOver: PH.openHandover,
  })
  const lockScreen = addLockScreen({
    ...{ isSample, ses, till, time, people, isWoman, isShiftOpen, peopleList, pad },
    pick: (person) => void chPick(person),
  })
  const lock = createLock({
    ...{ isSample, session, till, isShiftOpen, isWoman, idleFor: idle.idleFor },
    // Without firstPin, as in the sample, the answer is false. Naming lock inside its own
    // initialiser works because the arrow runs only once lock exists.
    gate: (person, isAuto) => firstPin?.lockGate(person, isAuto, lock) ?? false,
    locked: showUser,
  })

  // The sample has no firstPin, which counts as having a PIN already.
  addCounterSettings(async () => firstPin?.ensurePin() ?? true)

  const { PINS, pinLog, pinLeft, pinMiss, pinRight, pinSay, pinTry, apprName, apprAny } = pins
  offer({
    ...{ PINS, pinLog, pinLeft, pinMiss, pinRight, pinSay, pinTry, apprName, apprAny },
    ...{
      askPin,
      switchUser: userSwitch.switchUser,
      changeUser: chOpen,
      lock,
      idleFor: idle.idleFor,
      ...counterSettings,
    },
    // Reads through to pins at each access; taken out by destructuring like its neighbours, it
    // would be the value from the time of install.
    get lastAppr() {
      return pins.lastAppr
    },
    // By whoever asks the server for a manager's approval.
    set lastAppr(approval) {
      pins.lastAppr = approval
    },
  })

  // The arrow drops whatever a handler is passed: lock's first argument tells that the idle watch
  // did it, as in lock(true) above.
  on({ actions: [['[data-shm="lock"]', () => lock()]] })
  PH.extra.push(lockScreen)
  document.addEventListener('phlive', showUser)
  document.addEventListener('DOMContentLoaded', () => {
    if (isSample) pins.fillPins(ORG?.people.map(({ id }) => id) ?? [])
    const query = new URLSearchParams(location.search)
    // The sample chooser opens the page as a chosen person.
    const user = query.get('user')
    // VERIFIED takes the place of typed digits, and quiet leaves out the message about the current
    // user.
    if (isSample && user) void userSwitch.switchUser(user, VERIFIED, { quiet: true })
    // Fires 50 ms before the PIN question below, so an address with both locks the page first and
    // asks afterwards.
    if (query.has('lock')) setTimeout(lock, 300)
    // With pin=mgr a manager is asked for, with pin=fenra Fenra, if she is a user here. Another
    // value, even an empty one, asks for the current user; only a missing pin asks nothing.
    const asked = query.get('pin')
    if (asked !== null)
      setTimeout(() => void askPin(asked === 'mgr' ? { need: 'manager' } : { who: whoIsAsked(asked) }), 350)
  })

  // Whom the page was last drawn for. Signing in, locking and phlive all lead to showUser, and
  // this lets a repeated call return without a second redraw.
  let shown = session.SES.who

  /** The page follows whoever works on this PC, or nobody: also when another of its windows said so. */
  function showUser() {
    // Taken from SES directly, because ses() would set up a record where there was none.
    const { who } = session.SES
    if (who === shown) return
    // Set before any drawing, so that a call made during the redraw finds nothing new and returns.
    shown = who
    // No form stays half filled below the lock.
    if (!who) for (const dialog of PH.$$<HTMLDialogElement>('dialog[open]').reverse()) dialog.close()
    lockScreen()
    if (who) {
      // Goes before the redraw, which is meant to show the organisation as the new person sees it.
      ORG?.signIn(who)
      PH.renderAll(true)
      return
    }
    // The page is covered with the next frame; what takes longer comes after it.
    setTimeout(() => {
      PH.live.fast?.()
      PH.renderAll(true)
    }, FRAME)
  }

  // An id that isn't among the users here falls back to the current user, and to undefined when
  // nobody is signed in.
  const whoIsAsked = (id: string) => (usersHere().some((user) => user.id === id) ? id : (ses().who ?? undefined))
}

/** Stores the PIN of an offline account's holder, and tells whether it did. */
function keepPin(pin: string) {
  // Turns the callback of TAVBOOT.cloud into a promise. A refused PIN resolves to false after its
  // message is shown; it doesn't reject.
  return new Promise<boolean>((resolve) => {
    TAVBOOT.cloud(async (client) => {
      const answer = await client.setPin(pin)
      if (answer.ok) TAV.toast(TAV.t('حُفظ رمز الدخول', 'PIN saved'))
      else TAV.toast(TAV.t(...answer.error), 'info')
      resolve(answer.ok)
    })
  })
}

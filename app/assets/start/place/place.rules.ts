/*
 * Holds what the form for a new workplace says and what it accepts, without touching the page. A
 * role is first reduced to a kind of workplace, which picks the wording and decides whether a
 * specialty counts. readPlace trims the entries, collects the faults and builds the workplace in
 * one pass, so its result is fit for use only when the list of faults is empty.
 */
import type { Kind } from '../../cloud/account.rules.ts'
import type { Pair } from '../../wording/pair.rules.ts'
import { isPlausiblePhone, localPhone } from './phone.rules.ts'

/** What a person is in the workplace that is being made. */
export type Role = 'doctor' | 'secretary' | 'pharmacy' | 'lab'

export const kindOf = (role: Role): Kind => (role === 'doctor' || role === 'secretary' ? 'clinic' : role)

/** The texts of the form for each kind of workplace. */
export const WORDING: Record<Kind, Record<'heading' | 'name' | 'phone' | 'create', Pair>> = {
  clinic: {
    heading: ['عيادتك', 'Your clinic'],
    name: ['اسم العيادة', 'Clinic name'],
    phone: ['هاتف العيادة', 'Clinic phone'],
    create: ['إنشاء العيادة', 'Create the clinic'],
  },
  pharmacy: {
    heading: ['صيدليتك', 'Your pharmacy'],
    name: ['اسم الصيدلية', 'Pharmacy name'],
    phone: ['هاتف الصيدلية', 'Pharmacy phone'],
    create: ['إنشاء الصيدلية', 'Create the pharmacy'],
  },
  lab: {
    heading: ['مختبرك', 'Your lab'],
    name: ['اسم المختبر', 'Lab name'],
    phone: ['هاتف المختبر', 'Lab phone'],
    create: ['إنشاء المختبر', 'Create the lab'],
  },
}

export const headingOf = (role: Role): Pair =>
  role === 'secretary' ? ['عيادة جديدة', 'A new clinic'] : WORDING[kindOf(role)].heading

export interface Typed {
  name: string
  city: string
  phone: string
  /** A code of the list, "other" or nothing. */
  specialty: string
  /**
   * Counts only while `specialty` is "other"; text left here from an earlier choice is ignored.
   */
  otherSpecialty: string
}

/**
 * These names are also the keys of the inputs in create() and the error slots in the form's
 * markup, so a new one is needed in all three.
 */
export type Fault = 'name' | 'spec' | 'other' | 'city' | 'phone'

/** The new workplace, or all that is missing in it, in the order of the form. */
export function readPlace(role: Role, typed: Typed) {
  const kind = kindOf(role)
  const isClinic = kind === 'clinic'
  const isOther = typed.specialty === 'other'
  const name = typed.name.trim()
  const city = typed.city.trim()
  const other = typed.otherSpecialty.trim()
  // Rewritten before it is checked, so the check below sees the number that would be stored.
  const phone = localPhone(typed.phone)

  const faults: [Fault, Pair][] = []
  if (name.length < 2) faults.push(['name', ['اكتب الاسم', 'Enter the name']])
  if (isClinic && !typed.specialty) faults.push(['spec', ['اختر الاختصاص', 'Choose the specialty']])
  if (isClinic && isOther && other.length < 2) faults.push(['other', ['اكتب الاختصاص', 'Enter the specialty']])
  if (!city) faults.push(['city', ['اكتب المدينة', 'Enter the city']])
  // The phone is optional: blanks alone are trimmed to an empty text and pass.
  if (phone && !isPlausiblePhone(phone)) {
    faults.push(['phone', ['رقم الهاتف غير صحيح', 'The phone number is not valid']])
  }
  // A doctor with "ped" keeps "ped"; with "other" and "Sleep medicine" the typed text itself is
  // stored. A pharmacy gets an empty text, even if a specialty was chosen before the role changed.
  const specialty = isClinic ? (isOther ? other : typed.specialty) : ''
  // The phone stays outside `place` because create() sends it in a second call.
  return { faults, phone, place: { kind, name, city, specialty, role: isClinic ? role : undefined } }
}

// PINs and passwords: a field with an eye beside it, which shows what was typed.
import { elements } from '../draw.ts'
import { ico } from '../markup.ts'
import type {} from '../toolkit/toolkit.ts'

export function turnEye(eye: HTMLElement) {
  const input = inputOf(eye)
  if (!input) return
  input.type = input.type === 'password' ? 'text' : 'password'
  labelEye(eye)
  input.focus()
}

export function labelEyes() {
  for (const eye of document.querySelectorAll<HTMLElement>('[data-eye]')) labelEye(eye)
}

/** What somebody typed into an offline step is not left readable there. */
export function hideSecrets() {
  for (const input of document.querySelectorAll<HTMLInputElement>('[data-local-secret]')) {
    if (input.closest('[data-step][hidden]')) input.type = 'password'
  }
  labelEyes()
}

function labelEye(eye: HTMLElement) {
  const input = inputOf(eye)
  if (!input) return
  const isShown = input.type !== 'password'
  const isPin = input.matches('[data-local-secret][data-digits]')
  const [show, hide] = isPin
    ? [TAV.t('إظهار الرمز السري', 'Show PIN'), TAV.t('إخفاء الرمز السري', 'Hide PIN')]
    : [TAV.t('إظهار كلمة المرور', 'Show the password'), TAV.t('إخفاء كلمة المرور', 'Hide the password')]
  eye.title = eye.ariaLabel = isShown ? hide : show
  eye.replaceChildren(elements(ico(isShown ? 'eye-off' : 'eye')))
}

const inputOf = (eye: HTMLElement) => eye.parentElement?.querySelector('input')

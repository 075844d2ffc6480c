// The two barcodes that labels carry, and how their bars are drawn.
import { html, type Markup } from '../../markup.ts'

export type Symbology = 'EAN-13' | 'Code 128'

/** The number of a maker's pack is an EAN-13; whatever else somebody wrote still prints. */
export function symbologyOf(text: string): Symbology {
  if (!/^[0-9]{13}$/.test(text)) return 'Code 128'
  const sum = [...text].reduce((total, digit, place) => total + Number(digit) * (place % 2 ? 3 : 1), 0)
  return sum % 10 ? 'Code 128' : 'EAN-13'
}

/** The modules of a digit in the left half; R inverts them, and G is R read backwards. */
const L = '0001101 0011001 0010011 0111101 0100011 0110001 0101111 0111011 0110111 0001011'.split(' ')
const R = L.map((modules) => modules.replace(/./g, (module) => (module === '1' ? '0' : '1')))
const G = R.map((modules) => [...modules].reverse().join(''))

/** How the left half tells the first digit, which has no bars of its own. */
const PARITY = 'LLLLLL LLGLGG LLGGLG LLGGGL LGLLGG LGGLLG LGGGLL LGLGLG LGLGGL LGGLGL'.split(' ')

/** Of 13 digits; 1 is a dark module. */
export function ean13(text: string) {
  const [first = 0, ...digits] = [...text].map(Number)
  const parity = PARITY[first] ?? ''
  const left = digits.slice(0, 6).map((digit, place) => (parity[place] === 'G' ? G : L)[digit])
  const right = digits.slice(6).map((digit) => R[digit])
  return ['101', ...left, '01010', ...right, '101'].join('')
}

/** The widths of three bars and the spaces after them, for each value. */
const WIDTHS = `212222 222122 222221 121223 121322 131222 122213 122312 132212 221213 221312 231212 112232 122132 122231
  113222 123122 123221 223211 221132 221231 213212 223112 312131 311222 321122 321221 312212 322112 322211 212123 212321
  232121 111323 131123 131321 112313 132113 132311 211313 231113 231311 112133 112331 132131 113123 113321 133121 313121
  211331 231131 213113 213311 213131 311123 311321 331121 312113 312311 332111 314111 221411 431111 111224 111422 121124
  121421 141122 141221 112214 112412 122114 122411 142112 142211 241211 221114 413111 241112 134111 111242 121142 121241
  114212 124112 124211 411212 421112 421211 212141 214121 412121 111143 111341 131141 114113 114311 411113 411311 113141
  114131 311141 411131 211412 211214 211232`.split(/\s+/)
const STOP = '2331112'
const START_B = 104

/** In code set B, whose values are the signs from the space to the tilde. Any other sign becomes a space. */
export function code128(text: string) {
  const values = [...text].map((sign) => (/^[ -~]$/.test(sign) ? sign.charCodeAt(0) - 32 : 0))
  const check = values.reduce((sum, value, place) => sum + value * (place + 1), START_B) % 103
  const widths = [START_B, ...values, check].map((value) => WIDTHS[value]).join('') + STOP
  return [...widths].map((width, place) => (place % 2 ? '0' : '1').repeat(Number(width))).join('')
}

/** The guards of an EAN-13 reach below the other bars. */
const GUARDS = [0, 2, 46, 48, 92, 94]

/** They fill the width that their place gives them, without the quiet zone that a scanner needs beside them. */
export function bars(text: string): Markup {
  const symbology = symbologyOf(text)
  const modules = symbology === 'EAN-13' ? ean13(text) : code128(text)
  const dark = [...modules.matchAll(/1+/g)].map(({ index, 0: { length } }) => {
    const height = symbology === 'EAN-13' && !GUARDS.includes(index) ? 90 : 100
    return `M${index} 0h${length}v${height}h-${length}z`
  })
  return html`<svg class="bars" role="img" aria-label="${symbology}" viewBox="0 0 ${modules.length} 100" preserveAspectRatio="none"><path d="${dark.join('')}"/></svg>`
}

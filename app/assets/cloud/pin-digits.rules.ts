/** What counts of a typed PIN: its Latin and Arabic-Indic digits, as Latin ones. */
export function pinDigits(typed: string) {
  return typed.replace(/[\u0660-\u0669]/g, (digit) => String(digit.charCodeAt(0) - 0x0660)).replace(/[^0-9]/g, '')
}

/** A barcode of the range that shops number themselves: no maker's product has it. */
export function inStoreBarcode(number: number) {
  const digits = `2${String(number).padStart(11, '0')}`
  const sum = [...digits].reduce((total, digit, place) => total + Number(digit) * (place % 2 ? 3 : 1), 0)
  return digits + ((10 - (sum % 10)) % 10)
}

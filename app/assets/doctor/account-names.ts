/** The side bar of an account's clinic names that clinic and the signed-in person. */
export function install() {
  const account = globalThis.TAVACCOUNT
  if (!account) return
  name('.side .brand > span', account.place.name ?? '')
  name('#userBtn .av', account.initial)
  name('#userBtn b', account.name)
  name('#userBtn small', '')
}

/** In both languages, so that switching them keeps it. */
function name(selector: string, text: string) {
  const element = document.querySelector<HTMLElement>(selector)
  if (!element) return
  element.textContent = text
  element.dataset.ar = text
  element.dataset.en = text
}

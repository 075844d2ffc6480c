// What a click means, read for the whole document from the marks of the clicked element or of those around it.
// Several marks may apply to one click: all are carried out, in this order.
const conventions: [marked: string, act: (element: HTMLElement, click: Event) => void][] = [
  [
    '[data-go]',
    (element, click) => {
      click.preventDefault()
      TAV.go(element.dataset.go ?? '')
    },
  ],
  [
    '[data-toast]',
    (element) => {
      const [ar = '', en = ar] = element.dataset.toast?.split('|') ?? []
      TAV.toast(TAV.t(ar, en))
    },
  ],
  ['[data-lang]', () => TAV.setLang(TAV.lang === 'ar' ? 'en' : 'ar')],
  ['[data-menu]', () => document.querySelector('.side')?.classList.toggle('open')],
  ['.chips[data-single] .chip', (chip) => activateAlone(chip, '.chips', '.chip')],
  ['.chips[data-multi] .chip', (chip) => chip.classList.toggle('active')],
  ['.seg[data-single] button', (button) => activateAlone(button, '.seg', 'button')],
]

export function readClicks() {
  document.addEventListener('click', (click) => {
    if (!(click.target instanceof Element)) return
    // Found before anything is carried out, since showing a view or a language may replace the clicked element.
    const found = conventions.map(([marked, act]) => ({
      element: (click.target as Element).closest<HTMLElement>(marked),
      act,
    }))
    for (const { element, act } of found) if (element) act(element, click)
  })
}

function activateAlone(chosen: Element, row: string, choices: string) {
  for (const choice of chosen.closest(row)?.querySelectorAll(choices) ?? []) {
    choice.classList.toggle('active', choice === chosen)
  }
}

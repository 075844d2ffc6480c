/** Shows the view with the id "v-" and this name. Answers false, and changes nothing, when there is none. */
export function showView(name: string) {
  const view = document.getElementById(`v-${name}`)
  if (!view) return false
  for (const each of document.querySelectorAll('.view')) each.classList.toggle('active', each === view)
  for (const item of document.querySelectorAll<HTMLElement>('.nav-item[data-go]')) {
    item.classList.toggle('active', item.dataset.go === name)
  }
  document.querySelector('.side')?.classList.remove('open')
  if (location.hash !== `#${name}`) history.replaceState(history.state, '', `#${name}`)
  scrollTo(0, 0)
  view.scrollTo(0, 0) // the frame stands still, and each view scrolls by itself
  document.dispatchEvent(new CustomEvent('viewchange', { detail: name }))
  return true
}

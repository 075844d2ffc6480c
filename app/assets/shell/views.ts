// Views and dialogs by their names.
export const viewMembers = {
  shown: (view: string) => PH.$(`#v-${CSS.escape(view)}`)?.matches('.active') ?? false,
  dlg: (name: string) => PH.$<HTMLDialogElement>(`#dlg-${CSS.escape(name)}`),
  openDlg(name: string) {
    const dialog = PH.dlg(name)
    if (!dialog) return
    if (!dialog.open) {
      dialog.showModal()
      if (!dialog.open) return // what it needs, the viewer lacks
      // Else the close button in its head would come first.
      if (!PH.$('[autofocus]', dialog)) PH.$('.dlg-b :is(input, select, textarea):enabled', dialog)?.focus()
      // What somebody types replaces an amount, and goes on behind a text.
      const { activeElement: field } = document
      if (field instanceof HTMLInputElement && field.type === 'text') {
        field.setSelectionRange(field.inputMode === 'numeric' ? 0 : field.value.length, field.value.length)
      }
    }
    TAV.icons(dialog)
  },
  closeDlg: (name: string) => PH.dlg(name)?.close(),
}

/** Shows the view that a name stands for, with its tabs. */
export function showRoute(name: string, showView: (view: string) => boolean) {
  const [view, ...tabs] = PH.ROUTES[name] ?? [name]
  // The workspace, where the page has one, decides where a view opens.
  const { wsGo = showView } = PH as { wsGo?(view: string): boolean }
  const isShown = wsGo(view)
  for (const tab of tabs) PH.showTab(tab)
  PH.syncTabOnly()
  return isShown
}

/** Readies a view that was just shown. What it missed has been drawn. */
export function welcome(view: string) {
  const shown = PH.$(`#v-${CSS.escape(view)}`)
  if (shown) TAV.icons(shown)
  PH.$('.nav-sub:has(> .nav-item.active)')?.previousElementSibling?.setAttribute('aria-expanded', 'true')
  PH.syncTabOnly()
}

/** A narrow side bar shows names as tooltips only. */
export function nameItems() {
  for (const item of PH.$$('.nav-item')) item.title = PH.$(':scope > span:not(.count)', item)?.textContent ?? ''
}

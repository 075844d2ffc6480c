// The settings screen, with the look as its only tab where the page has no other settings.
import { html } from '../markup.ts'
import { type Tab, tabbed } from '../shell/screens.ts'

const APPEARANCE: Tab = ['ui', 'sliders-horizontal', ['الواجهة', 'Appearance'], html``, 'custom']

export function addSettingsScreen(group?: string, first = APPEARANCE) {
  PH.addScreen({
    id: 'settings',
    group,
    icon: 'settings',
    label: ['الإعدادات', 'Settings'],
    html: tabbed('set', [first], html``),
  })
}

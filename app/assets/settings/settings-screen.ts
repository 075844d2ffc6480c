// The settings screen of a page whose only settings are yet those of its look.
import { html } from '../markup.ts'
import { tabbed, worded } from '../shell/screens.ts'

export function addSettingsScreen(group?: string) {
  PH.addScreen({
    id: 'settings',
    group,
    icon: 'settings',
    label: ['الإعدادات', 'Settings'],
    html: html`
      <div class="ph"><h1>${worded(['الإعدادات', 'Settings'])}</h1></div>
      ${tabbed('set', [['ui', 'sliders-horizontal', ['الواجهة', 'Appearance'], html``, 'custom']])}`,
  })
}

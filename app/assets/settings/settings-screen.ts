// The settings screen of a page whose only settings are yet those of its look.
import { html } from '../markup.ts'
import { tabbed } from '../shell/screens.ts'

export function addSettingsScreen(group?: string) {
  PH.addScreen({
    id: 'settings',
    group,
    icon: 'settings',
    label: ['الإعدادات', 'Settings'],
    html: tabbed('set', [['ui', 'sliders-horizontal', ['الواجهة', 'Appearance'], html``, 'custom']], html``),
  })
}

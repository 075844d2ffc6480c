// The settings screen of a page whose only settings are yet those of its look.
import { html, ico } from '../markup.ts'
import { worded } from '../shell/screens.ts'

export function addSettingsScreen(group?: string) {
  PH.addScreen({
    id: 'settings',
    group,
    icon: 'settings',
    label: ['الإعدادات', 'Settings'],
    html: html`
      <div class="ph"><h1>${worded(['الإعدادات', 'Settings'])}</h1></div>
      <div class="tabs" data-tabs="set">
        <button class="tab active" type="button" data-tab="ui">${ico('sliders-horizontal')}${worded(['الواجهة', 'Appearance'])}</button>
      </div>
      <div class="panel active" data-panel="set:ui"></div>`,
  })
}

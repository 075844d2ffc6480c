/*
 * Registers the settings screen as fixed markup with a single clinic tab and no render function;
 * its labels carry their English wording in data-en attributes beside the Arabic text.
 */
import { html } from '../../assets/markup.ts'

export function install() {
  PH.addScreen({
    id: 'settings',
    icon: 'settings',
    label: ['الإعدادات', 'Settings'],
    html: html`
      <div class="ph"><h1 data-en="Settings">الإعدادات</h1></div>
      <div class="tabs" data-tabs="set">
        <button class="tab active" type="button" data-tab="clinic" data-en="Clinic">العيادة</button>
      </div>
      <div class="panel active" data-panel="set:clinic">
        <section class="card dlg-b">
          <label class="field"><span class="lab" data-en="Clinic name">اسم العيادة</span><input class="in" dir="auto" value="عيادة ميرال"></label>
          <label class="check"><input class="ck" type="checkbox" checked><span data-en="Show the fee on the day list">إظهار الأجر في قائمة اليوم</span></label>
        </section>
      </div>`,
  })
}

// What the start page says when nothing can be opened: the data can't be read, or there is no server.
import { html } from '../markup.ts'
import { worded } from '../worded.ts'
import { addSteps, show, state } from './column.ts'
import { onButton } from './controls.ts'
import { link } from './fields.ts'

export function install() {
  const shell = globalThis.tavrelDesktop
  addSteps(html`
    <section class="st-form" data-step="dbbad" hidden>
      <h1>${worded(['تعذّر فتح بيانات هذا الحاسوب', 'This PC’s data could not be opened'])}</h1>
      <p>${worded([
        'لم يُحذف شيء. قد يكون برنامج آخر يستخدم الملف: أغلق البرامج الأخرى (أو انتظر فحص الفيروسات) ثم أعد المحاولة. إذا استمر ذلك فاستعد آخر نسخة احتياطية.',
        'Nothing was deleted. Another program may be using the file: close other programs (or wait for the virus scan) and try again. If it continues, restore the last backup.',
      ])}</p>
      <button class="btn p" id="dbRetry" type="button" data-af>${worded(['إعادة المحاولة', 'Try again'])}</button>
      ${
        shell &&
        html`<div class="st-links">
        ${link(['استعادة نسخة احتياطية', 'Restore a backup'], html`id="dbRestore"`)}
        ${link(['حفظ ملف للدعم', 'Save a file for support'], html`id="dbLogs"`)}
      </div>`
      }
    </section>
    <section class="st-form" data-step="noserver" hidden>
      <h1>${worded(['التطبيق غير مربوط بالخادم بعد', 'The app is not connected to its server yet'])}</h1>
      <p>${worded([
        'الحسابات والبيانات محفوظة على الخادم. هذه النسخة بلا عنوان خادم، فلا يمكن الدخول أو إنشاء حساب منها.',
        'Accounts and data are kept on the server. This copy has no server address, so nobody can sign in or create an account from it.',
      ])}</p>
    </section>`)
  onButton('#dbRetry', startAnew, { anyTime: true })
  onButton('#dbRestore', () => void shell?.recovery.open(), { anyTime: true })
  onButton('#dbLogs', () => void shell?.logs.save(TAV.lang), { anyTime: true })
}

/** The shell looks at the data, too, and shows its recovery page when they are damaged. */
export function showBroken() {
  show('dbbad')
  if (mayAsk()) void globalThis.tavrelDesktop?.recovery.open()
  setTimeout(() => {
    if (state.step === 'dbbad') startAnew()
  }, AGAIN)
}

/** A shell that finds nothing wrong loads the page again: without a pause the two would go round in circles. */
function mayAsk() {
  try {
    const last = Number(sessionStorage.getItem(ASKED))
    if (Date.now() - last < AGAIN) return false
    sessionStorage.setItem(ASKED, String(Date.now()))
    return true
  } catch {
    return false
  }
}

const AGAIN = 20_000
const ASKED = 'tavrel.recovery.asked'

export const startAnew = () => location.replace(location.pathname)

// What the start page says when nothing can be opened: the data can't be read, or there is no server.
import { html, ico } from '../markup.ts'
import { worded } from '../worded.ts'
import { addSteps } from './column.ts'
import { onButton } from './controls.ts'

export function install() {
  addSteps(html`
    <section class="st-form" data-step="dbbad" hidden>
      <h1>${worded(['تعذّر فتح بيانات هذا الحاسوب', 'This PC’s data could not be opened'])}</h1>
      <p>${worded([
        'لم يُحذف شيء. قد يكون برنامج آخر يستخدم الملف: أغلق البرامج الأخرى (أو انتظر فحص الفيروسات) ثم أعد المحاولة. إذا استمر ذلك فاستعد آخر نسخة احتياطية.',
        'Nothing was deleted. Another program may be using the file: close other programs (or wait for the virus scan) and try again. If it continues, restore the last backup.',
      ])}</p>
      <button class="btn p" id="dbRetry" type="button" data-af>${worded(['إعادة المحاولة', 'Try again'])}</button>
      <div class="st-links">
        <button class="btn q" id="dbRestore" type="button">${ico('rotate-ccw')}${worded(['استعادة نسخة احتياطية', 'Restore a backup'])}</button>
        <button class="btn q" id="dbLogs" type="button">${ico('file-text')}${worded(['حفظ ملف للدعم', 'Save a file for support'])}</button>
      </div>
    </section>
    <section class="st-form" data-step="noserver" hidden>
      <h1>${worded(['التطبيق غير مربوط بالخادم بعد', 'The app is not connected to its server yet'])}</h1>
      <p>${worded([
        'الحسابات والبيانات محفوظة على الخادم. هذه النسخة بلا عنوان خادم، فلا يمكن الدخول أو إنشاء حساب منها.',
        'Accounts and data are kept on the server. This copy has no server address, so nobody can sign in or create an account from it.',
      ])}</p>
    </section>`)
  const shell = globalThis.tavrelDesktop
  onButton('#dbRetry', startAnew, { anyTime: true })
  onButton('#dbRestore', () => void shell?.recovery.open(), { anyTime: true })
  onButton('#dbLogs', () => void shell?.logs.save(TAV.lang), { anyTime: true })
}

export const startAnew = () => location.replace(location.pathname)

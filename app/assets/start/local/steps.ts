// The steps of an account that stays on this PC, as they are drawn.
import { html } from '../../markup.ts'
import { worded } from '../../worded.ts'
import { field, link, pinField, termsBox } from '../fields.ts'
import { message, row } from '../pieces.ts'

/**
 * Every step starts hidden and is told apart by its data-step; localUnlock and localWorkplace are
 * also the names that wayOf returns, so both places must change together. The unlock form has no
 * message('form') of its own because its PIN field already takes the fault name "form". The
 * paragraph lfHow and the read-only lfAsk are drawn empty and need their text before the
 * forgotten-PIN step is of use. The workplace step is a section, not a form, since it submits
 * nothing: its row leads on to "who" through data-goto. startOver is a const declared further
 * down, so this may run only after the module has loaded.
 */
export const localSteps = () => html`
  <form class="st-form" id="fLocalCreate" data-step="localCreate" novalidate hidden>
    <h1>${worded(['إنشاء حساب دون إنترنت', 'Create an offline account'])}</h1>
    <p>${worded([
      'اعمل على هذا الحاسوب أو زامن مع الحواسيب المقترنة على شبكتك المحلية. يمكنك تفعيل المزامنة السحابية لاحقاً.',
      'Work on this computer or sync with paired computers on your local network. You can enable cloud sync later.',
    ])}</p>
    ${field(
      { id: 'lcName', label: ['الاسم الكامل', 'Full name'], fault: 'name' },
      html`<input class="in" id="lcName" maxlength="120" autocomplete="off" spellcheck="false" data-auto data-af>`,
    )}
    ${pinField({ id: 'lcPin', label: ['الرمز السري (٦ أرقام)', 'PIN (6 digits)'], fault: 'pin' })}
    ${termsBox()}
    ${message('form')}
    <button class="btn p" type="submit">${worded(['إنشاء حساب دون إنترنت', 'Create offline account'])}</button>
  </form>

  <form class="st-form" id="fLocalUnlock" data-step="localUnlock" novalidate hidden>
    <h1>${worded(['الدخول إلى حسابك غير المتصل', 'Sign in to your offline account'])}</h1>
    ${pinField({ id: 'luSecret', label: ['الرمز السري', 'PIN'], fault: 'form' }, html`data-af`)}
    <button class="btn p" type="submit">${worded(['دخول', 'Sign in'])}</button>
    <div class="st-links">
      ${link(['نسيت الرمز؟', 'Forgot the PIN?'], html`data-goto="localForgot"`)}
      ${startOver()}
    </div>
  </form>

  <form class="st-form" id="fLocalForgot" data-step="localForgot" novalidate hidden>
    <h1>${worded(['تعيين رمز جديد', 'Set a new PIN'])}</h1>
    <p id="lfHow"></p>
    <div class="field">
      <label for="lfAsk">${worded(['أرسل هذا إلى الدعم لتحصل على رمز', 'Send this to support to get a code'])}</label>
      <textarea class="in" id="lfAsk" dir="ltr" rows="3" readonly></textarea>
    </div>
    ${field(
      { id: 'lfCode', label: ['رمز الدعم', 'Support code'], fault: 'code' },
      html`<input class="in" id="lfCode" dir="ltr" maxlength="2048" autocomplete="off" spellcheck="false" data-af>`,
    )}
    ${pinField({ id: 'lfPin', label: ['الرمز الجديد (٦ أرقام)', 'New PIN (6 digits)'], fault: 'pin' })}
    ${message('form')}
    <button class="btn p" type="submit">${worded(['حفظ ودخول', 'Save and sign in'])}</button>
    <div class="st-links">${startOver()}</div>
  </form>

  <section class="st-form" data-step="localWorkplace" hidden>
    <h1>${worded(['إعداد مكان العمل', 'Set up your workplace'])}</h1>
    ${row({
      icon: 'store',
      title: worded(['إنشاء مكان عمل جديد', 'Create a new workplace']),
      line: worded([
        'ابدأ عيادة أو صيدلية أو مختبراً جديداً على هذا الحاسوب.',
        'Start a new clinic, pharmacy, or lab on this computer.',
      ]),
      attributes: html`data-goto="who" data-af`,
    })}
    ${message('form')}
    <div class="st-links">${link(['قفل الحساب', 'Lock account'], html`data-signout`)}</div>
  </section>`

/** Start-up shows it where the shell offers it. */
const startOver = () => link(['البدء من جديد على هذا الحاسوب', 'Start over on this PC'], html`data-local-leave hidden`)

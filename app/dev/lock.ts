// The PIN pad and the lock on a page of their own: /dev/lock.html?lang=en&theme=dark. Every right PIN is 1234.
import { openPageStorage } from '../assets/cloud/page-storage.ts'
import { install as release } from '../assets/cloud/release.ts'
import { keepReserve } from '../assets/cloud/reserve.ts'
import { type LockOptions, install as lock } from '../assets/lock/lock.ts'
import { install as toolkit } from '../assets/toolkit/toolkit.ts'

const people = {
  salma: { n: ['د. سلمى الراوي', 'Dr. Salma Rawi'] },
  karim: { n: ['كريم السعدي', 'Karim Saadi'] },
} as const

const check = (pin: string) => pin === '1234'
const screen: LockOptions = { key: 'tavrel.lock.dev', who: people.salma, check }

// TAVLOCK and TAV are globals, not imports, so the code that uses them stays below these installs.
keepReserve(openPageStorage())
release()
toolkit()
lock()
TAVLOCK.resume(screen)

document.addEventListener('click', ({ target }) => {
  if ((target as Element).closest('#userBtn')) document.querySelector('#userMenu')?.removeAttribute('hidden')
  // Read from the clicked element itself, not from a parent, so data-ask belongs on the element
  // that receives the click.
  const { ask } = (target as HTMLElement).dataset
  if (ask === 'lock') TAVLOCK.lock(screen)
  else if (ask) {
    // A value other than lock is taken as a key of people. That person's PIN is asked for, and the
    // toast comes only through onOk.
    const why = TAV.t('تغيير مكان هذا الجهاز', 'Change where this device is')
    TAVLOCK.pin({ who: people[ask as keyof typeof people], why, check, onOk: () => TAV.toast(TAV.t('صحيح', 'Right')) })
  }
})

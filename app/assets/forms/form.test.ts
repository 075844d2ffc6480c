/*
 * Takes one dialog through its whole life in a browser: opened by keyboard, refused for missing
 * entries, refused by the act, and finally carried out. Each step builds on the entries left by
 * the one before, so their order matters.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { openPage } from '../../../journeys/web.ts'

test('a form refuses at the field, keeps what was typed, and is carried out once', async () => {
  const page = await openPage('dev/workplace.html?lang=en#queue')
  const { keyboard } = page
  const dialog = page.getByRole('dialog', { name: 'Register an arrival' })
  const field = (name: string) => dialog.locator(`[name="${name}"]`)
  const focused = () => page.evaluate(() => (document.activeElement as HTMLInputElement).name)

  // Held a little longer, the Enter that opens the form doesn't submit it.
  await page.getByRole('button', { name: 'Register an arrival' }).focus()
  await keyboard.down('Enter')
  await dialog.waitFor()
  // A second press without a release counts as a key repeat, which the form has to ignore.
  await keyboard.down('Enter')
  await keyboard.up('Enter')
  assert.equal(await focused(), 'patient')
  assert.equal(await dialog.getByText('Enter the patient’s name').count(), 0)

  await keyboard.press('Enter')
  await dialog.getByText('Enter the patient’s name').waitFor()
  // All faults show at once, while the focus goes to the first.
  await dialog.getByText('Choose the doctor', { exact: true }).waitFor()
  assert.equal(await focused(), 'patient')
  assert.equal(await field('patient').getAttribute('aria-invalid'), 'true')
  await keyboard.type('Hala')
  assert.equal(await field('patient').getAttribute('aria-invalid'), null)

  assert.equal(await field('name').isVisible(), false)
  await field('doctor').selectOption('other')
  await field('name').fill('Nora')
  await field('fee').fill('10000')
  assert.match(await dialog.locator('.sum').innerText(), /IQD 6,000/)

  // The act itself refuses, after a while in which the form can't be left.
  await page.clock.install()
  // With the clock stopped the act stays pending, so the busy state can be looked at for as long
  // as needed.
  await page.clock.pauseAt(Date.now() + 60_000)
  await keyboard.press('Enter')
  await dialog.locator('[type="submit"][aria-busy="true"]').waitFor()
  // Were Escape to close the dialog here, the refusal awaited below would never become visible.
  await keyboard.press('Escape')
  await page.clock.resume()
  await dialog.getByText('The fee is below one half').waitFor()
  assert.deepEqual([await focused(), await field('fee').inputValue()], ['fee', '10000'])

  await field('fee').fill('30000')
  await page.evaluate(() => {
    const { toast } = TAV
    Object.assign(globalThis, { told: [] })
    // Records the text of each message and still shows it.
    TAV.toast = (...said) => {
      ;(globalThis as unknown as { told: string[] }).told.push(said[0])
      toast(...said)
    }
  })
  // The second click falls while the first is being carried out or after the dialog has closed.
  // The single message expected below shows that the act ran once.
  await dialog.getByRole('button', { name: 'Register' }).dblclick()
  await dialog.waitFor({ state: 'hidden' })
  assert.deepEqual(await page.evaluate(() => (globalThis as unknown as { told: string[] }).told), [
    'This is a trial page: nothing of Hala ·  ·  · other · Nora · 30000 was saved',
  ])
})

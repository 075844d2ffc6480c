/*
 * Runs the toolkit in a browser page and checks what a person or a calling module gets from it.
 * Before the tests, esbuild bundles a small entry and the app's stylesheet in memory; open answers
 * the page's requests from these texts and hands the page to the test. What is passed to
 * page.evaluate runs in the page, where it reaches the toolkit as TAV and the drawing functions as
 * kit, and its results come back as plain values for the assertions. Tests that depend on time
 * install Playwright's clock and move it by hand.
 */
import assert from 'node:assert/strict'
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { before, test } from 'node:test'
import { build } from 'esbuild'
import type { Page } from 'playwright-core'
import { address, emptyPage } from '../../../journeys/web.ts'
import type { draw, viewsDrawnBy } from '../draw.ts'
import type { html } from '../markup.ts'
import type { shareWording, shellWording } from '../wording/shell-wording.ts'
import type {} from './toolkit.ts'

declare global {
  var kit: {
    draw: typeof draw
    viewsDrawnBy: typeof viewsDrawnBy
    html: typeof html
    shareWording: typeof shareWording
    shellWording: typeof shellWording
  }
}

const entry = `
  import { draw, viewsDrawnBy } from './draw.ts'
  import { html } from './markup.ts'
  import { install } from './toolkit/toolkit.ts'
  import { shareWording, shellWording } from './wording/shell-wording.ts'
  globalThis.kit = { draw, viewsDrawnBy, html, shareWording, shellWording }
  install()`

/**
 * The deferred script runs before DOMContentLoaded, so install adds its listener in time for
 * start.
 */
const markup = `<!doctype html><html lang="ar" dir="rtl"><head><meta charset="utf-8"><link rel="stylesheet" href="page.css"><script defer src="page.js"></script></head>
  <body>
    <nav class="side open"><span class="nav-item" data-go="one">1</span><a class="nav-item" href="#two" data-go="two">2</a></nav>
    <button data-lang><span data-lang-label></span></button>
    <b id="word" data-en="Save">حفظ</b><input id="field" placeholder="بحث" data-en-ph="Search">
    <i data-icon="check" class="big" title="Done"></i><i data-icon="nothing-like-it"></i>
    <section class="view" id="v-one"><div id="list"></div><button id="other">Other</button></section>
    <section class="view" id="v-two"></section>
  </body></html>`

let files: Record<string, string>

before(async () => {
  const app = join(import.meta.dirname, '../..')
  const { outputFiles } = await build({
    stdin: { contents: entry, resolveDir: join(app, 'assets'), loader: 'ts' },
    bundle: true,
    write: false,
  })
  // The real styles are needed because visibility decides what an export holds. Fonts become data
  // URLs, so they need no path of their own in files.
  const styles = await build({
    entryPoints: [join(app, 'styles/app.css')],
    bundle: true,
    write: false,
    loader: { '.woff2': 'dataurl' },
  })
  files = { '/': markup, '/page.js': outputFiles[0]?.text ?? '', '/page.css': styles.outputFiles[0]?.text ?? '' }
})

async function open(use: (page: Page) => Promise<void>) {
  const page = await emptyPage()
  // The route must stand before goto, or the first request would go out to the network. A path
  // that files doesn't hold gets an empty body.
  await page.route('**/*', (route) => {
    const path = new URL(route.request().url()).pathname
    const contentType = path.endsWith('.js') ? 'text/javascript' : path.endsWith('.css') ? 'text/css' : 'text/html'
    return route.fulfill({ body: files[path] ?? '', contentType })
  })
  await page.goto(address)
  await use(page)
}

test('the language switches there and back, and outlives the page', () =>
  open(async (page) => {
    const shown = () =>
      page.evaluate(() => [
        document.documentElement.dir,
        document.querySelector('#word')?.textContent,
        document.querySelector<HTMLInputElement>('#field')?.placeholder,
        document.querySelector('[data-lang-label]')?.textContent,
        TAV.money(1500),
      ])
    const arabic = ['rtl', 'حفظ', 'بحث', 'English', '1,500 د.ع']
    const english = ['ltr', 'Save', 'Search', 'العربية', 'IQD 1,500']
    assert.deepEqual(await shown(), arabic)
    await page.click('[data-lang]')
    assert.deepEqual(await shown(), english)
    // The new load reads the language from localStorage in start; without the stored key it would
    // begin in Arabic.
    await page.reload()
    assert.deepEqual(await shown(), english)
    await page.click('[data-lang]')
    assert.deepEqual(await shown(), arabic)
  }))

test('views follow clicks, keys and the address', () =>
  open(async (page) => {
    const shown = () => page.evaluate(() => `${document.querySelector('.view.active')?.id} ${location.hash}`)
    // Without a hash in the address, start takes the first view and strips the prefix of its id:
    // v-one becomes one.
    assert.equal(await shown(), 'v-one #one')
    await page.click('[data-go=two]')
    assert.equal(await shown(), 'v-two #two')
    // The span can take the focus because makeReachable gave it a tabindex, and Enter works
    // through the keydown listener that clicks it.
    await page.focus('[data-go=one]')
    await page.keyboard.press('Enter')
    assert.equal(await shown(), 'v-one #one')
    await page.evaluate(() => {
      location.hash = 'two'
    })
    // The hashchange event comes after the script has ended, so the view can't be read at once.
    await page.waitForSelector('#v-two.active')
    assert.equal(await page.evaluate(() => TAV.go('three')), false)
    assert.equal(await shown(), 'v-two #two')
  }))

test('icons take the place and the marks of their placeholders', () =>
  open(async (page) => {
    assert.equal(await page.locator('svg.ic.big[title=Done]').count(), 1)
    assert.equal(await page.locator('i[data-noicon]').count(), 1)
  }))

test('the wording of a page shell follows the language, and its icons wait for their view', () =>
  open(async (page) => {
    const words = await page.evaluate(() => {
      kit.shareWording()
      // Months count from 0: this is 9 November, so when(-1) gives 8 Nov.
      const { count, figs, ico, segBtns, when } = kit.shellWording(() => new Date(2026, 10, 9, 15))
      const hidden = document.querySelector('#v-two') as Element
      hidden.innerHTML = `${ico('bell')}<i data-icon="x"></i>`
      // Drawing the whole document leaves one placeholder in the inactive view, the expected 1.
      // The call for that view itself then draws it, which gives the 0.
      TAV.icons()
      const waits = hidden.querySelectorAll('i').length
      TAV.icons(hidden)
      TAV.setLang('en')
      // The chosen value is the number 1, so the option with the string '1' stays inactive, though
      // both end up with the same data-f. A count of 0 is shown, a missing one isn't.
      const buttons = segBtns('f', 1, [
        [1, '<b>', 0],
        ['1', 'B'],
      ])
      const figure = figs([['Sales', TAV.money(-2.5), undefined, 'dn', kit.html`data-go="${'a b'}"`]])
      return [
        waits,
        hidden.querySelectorAll('i').length,
        count(2, 'visit'),
        count(2, 'none'),
        when(-1),
        buttons,
        figure,
      ].map(String)
    })
    assert.deepEqual(words, [
      '1',
      '0',
      '2 visits',
      '2',
      '8 Nov',
      '<button type="button" class="active" data-f="1">&lt;b&gt; <span class="n">0</span></button>' +
        '<button type="button" class="" data-f="1">B</button>',
      '<div class="card stat" data-go="a b"><span class="l">Sales</span><b class="v dn">IQD -2</b><span class="s"></span></div>',
    ])
  }))

test('the last toast stays 3.2 seconds, also above a dialog', () =>
  open(async (page) => {
    await page.clock.install()
    await page.clock.pauseAt(Date.now() + 60_000)
    await page.evaluate(() => {
      document.body.insertAdjacentHTML('beforeend', '<dialog>A</dialog>')
      TAV.toast('first')
      document.querySelector('dialog')?.showModal()
    })
    await page.clock.runFor(3000)
    await page.evaluate(() => TAV.toast('second', 'info'))
    // Now 6 seconds have passed. The first timer was due at 3.2, but the second toast cleared it
    // and set its own, due at 3 + 3.2 = 6.2.
    await page.clock.runFor(3000)
    const toast = page.locator('.toast.show.info')
    assert.equal(await toast.innerText(), 'second')
    // At 6.3 seconds the line is hidden, but its element stays in the page for the next message.
    await page.clock.runFor(300)
    assert.equal(await toast.count(), 0)
    assert.equal(await page.locator('.toast').count(), 1)
  }))

test('the export holds what is shown, also of a table that shows as cards', () =>
  open(async (page) => {
    const [download, answers] = await Promise.all([
      page.waitForEvent('download'),
      page.evaluate(() => {
        const list = document.querySelector('#list') as HTMLElement
        list.innerHTML = `
          <table><tr><th>Name</th><th aria-hidden="true">x</th></tr><tr hidden><td>no</td></tr><tr><td>=1+1</td></tr>
            <tr><td colspan="2">Total</td><td><span><input value="٥"> mg</span><input type="checkbox"></td><td><select><option>A</option><option selected>B</option></select></td></tr></table>
          <div class="tbl-wrap cd-on"><table class="tbl"><tr><td>Cards</td><td hidden>no</td></tr></table>
            <div class="cd-grid"><table><tr><td>copy</td></tr></table></div></div>
          <table hidden><tr><td>no</td></tr></table>`
        // The last child is the hidden table, itself the container here: no rows are read, no file
        // is saved, and the answer is false.
        const hidden = TAV.exportTables(list.lastElementChild as HTMLElement, 'nothing')
        // The table behind the cards gets a display of its own while it is read; the last answer
        // shows that it is hidden again.
        return [hidden, TAV.exportTables(list, 'قائمة'), (list.querySelector('.tbl') as HTMLElement).checkVisibility()]
      }),
    ])
    assert.deepEqual(answers, [false, true, false])
    assert.equal(download.suggestedFilename(), 'قائمة.csv')
    // Total spans two columns, so an empty field follows it and keeps the next cells in place. The
    // mg cell joins the value of its input with the text beside it, and the checkbox adds nothing.
    assert.equal(
      await readFile(await download.path(), 'utf8'),
      `\ufeff"Name"\r\n"'=1+1"\r\n"Total","","٥ mg","B"\r\n\r\n"Cards"`,
    )
  }))

test('a print takes one at a time, answers honestly and leaves nothing behind', () =>
  open(async (page) => {
    const answers = await page.evaluate(async () => {
      const asked: unknown[] = []
      // One result for each call that reaches the desktop: printed, cancelled, failed. The call
      // that is turned away must not use one up.
      const results = [{ ok: true }, { ok: false, cancelled: true }, { ok: false }]
      const print = async (options: unknown) => {
        asked.push(options, document.querySelectorAll('.tav-print-sheet').length)
        return results.shift()
      }
      Object.assign(window, { tavrelDesktop: { print } })
      const paper = kit.html`<p>Paper</p>`
      // The first call sets the printing flag before it awaits anything, so the second, made right
      // after it, gets false.
      const both = [TAV.printContent(paper, { paper: 'A5', kind: 'a5', copies: 2 }), TAV.printContent(paper)]
      const toast = () => document.querySelector('.toast.show')?.textContent ?? ''
      const outcomes: unknown[] = await Promise.all(both)
      // Only a value of exactly 2 doubles the sheet, so 3 gives one. This print is cancelled and
      // shows no toast; the next one fails and does.
      outcomes.push(await TAV.printContent(paper, { copies: 3 }), toast())
      outcomes.push(await TAV.printContent(paper), toast())
      return { asked, outcomes, left: document.querySelectorAll('.tav-print, .tav-printing, head style').length }
    })
    const options = { paper: undefined, landscape: undefined, kind: undefined }
    assert.deepEqual(answers.asked, [{ ...options, paper: 'A5', kind: 'a5' }, 2, options, 1, options, 1])
    assert.deepEqual(answers.outcomes, [true, false, false, '', false, 'تعذّرت الطباعة'])
    assert.equal(answers.left, 0)
  }))

test('drawing leaves alone what is unchanged and what somebody types in', () =>
  open(async (page) => {
    await page.clock.install()
    const rows = (names: Record<string, string>, fresh = false) =>
      page.evaluate(
        ([rows, fresh]) => {
          const { html } = kit
          const row = ([id, name]: [string, string]) =>
            html`<div data-key="${id}"><b>${name}</b><input id="${id}" value="${name}"><button data-act="${id}">+</button></div>`
          const views = kit.viewsDrawnBy(() =>
            kit.draw(document.querySelector('#list') as Element, html`${rows.map(row)}`, { fresh }),
          )
          return [...views].join()
        },
        [Object.entries(names), fresh] as const,
      )
    const shown = () => page.locator('#list b').allInnerTexts()

    assert.equal(await rows({ a: 'A', b: 'B' }), 'one')
    // This class isn't in the markup, so it survives only while this very element is kept. The
    // check for .mark below relies on that.
    await page.evaluate(() => document.querySelector('#list b')?.classList.add('mark'))
    await page.click('#b')
    await page.keyboard.type('x')
    // Row c is new and row a moves. Row b holds the focused field, so its B2 has to wait.
    assert.equal(await rows({ c: 'C', b: 'B2', a: 'A' }), 'one')
    assert.deepEqual(await shown(), ['C', 'B', 'A'])
    assert.equal(await page.locator('.mark').innerText(), 'A')
    assert.equal(await page.inputValue('#b'), 'Bx')
    // Undo belongs to the field: it would have nothing to take back if the drawing had replaced
    // the field.
    await page.keyboard.press('Control+z')
    assert.equal(await page.inputValue('#b'), 'B')

    // The press that takes the focus away still clicks, though its own row has changed as well.
    await page.evaluate(() => {
      document.querySelector('#list')?.addEventListener('click', ({ target }) => {
        document.title = (target as HTMLElement).dataset.act ?? ''
      })
    })
    const plus = await page.locator('[data-act=a]').boundingBox()
    await page.mouse.move((plus?.x ?? 0) + 5, (plus?.y ?? 0) + 5)
    await page.mouse.down()
    // This drawing falls between press and release. Row b has lost the focus and may change to B2,
    // while row a holds the pressed button and keeps its A until the click is done. If the button
    // were replaced now, the release would no longer click it.
    await rows({ c: 'C', b: 'B2', a: 'A2' })
    await page.clock.runFor(1)
    assert.deepEqual(await shown(), ['C', 'B2', 'A'])
    await page.mouse.up()
    await page.clock.runFor(1)
    assert.deepEqual(await shown(), ['C', 'B2', 'A2'])
    assert.equal(await page.title(), 'a')

    // A pressed button keeps the focus when its row is made anew, a refused entry goes, a fresh form is empty again.
    assert.equal(await page.evaluate(() => (document.activeElement as HTMLElement).dataset.act), 'a')
    await page.fill('#c', 'refused')
    await page.focus('#other')
    await rows({ c: 'C', b: 'B2', a: 'A2' })
    assert.equal(await page.inputValue('#c'), 'C')
    await page.fill('#c', 'saved')
    // With fresh, even the focused field goes back to the value in the markup, and it keeps the
    // focus.
    await rows({ c: 'C', b: 'B2', a: 'A2' }, true)
    assert.equal(await page.inputValue('#c'), 'C')
    assert.equal(await page.evaluate(() => document.activeElement?.id), 'c')
  }))

test('a drawing equals its markup, whichever of its rows are new', () =>
  open(async (page) => {
    // Each drawing is laid over the one before it, so their order decides which rows are kept,
    // moved, made or dropped. Among them are a key used twice, a list whose tags are split over
    // several pieces, an item left open and, at the end, nothing at all.
    const differences = await page.evaluate(() => {
      const { draw, html } = kit
      const row = (name: string) => html`<li data-key="${name}">${name}<input value="${name}"></li>`
      const item = (name: string) => html`<li>${name}</li>`
      const drawings = [
        html`${['a', 'b', 'c'].map(row)}`,
        html`${['c', 'd', 'a', 'a'].map(row)} ${'text'} ${[item('x'), item('y')]}`,
        html`${[item('y'), item('x')]}${'more'}${html`<b>text</b>`}${['a', 'c'].map(row)}`,
        html`${[html`<ul>`, item('y'), item('x'), html`</ul>`]}${item('x')}`,
        html`${[item('x'), html`<li>open`, item('y')]}`,
        html`${['a', 'b'].map(row)}`,
        html``,
      ]
      const list = document.querySelector('#list') as Element
      const whole = document.createElement('template')
      return drawings.flatMap((markup) => {
        draw(list, markup)
        // The browser's own parse of the same markup is the measure. Both texts of a mismatch are
        // returned, so a failure shows them.
        whole.innerHTML = String(markup)
        return list.innerHTML === whole.innerHTML ? [] : [[list.innerHTML, whole.innerHTML]]
      })
    })
    assert.deepEqual(differences, [])
  }))

test('Tab reaches the next field of a row that is drawn anew at every change', () =>
  open(async (page) => {
    await page.clock.install()
    await page.evaluate(() => {
      const { draw, html } = kit
      const list = document.querySelector('#list') as Element
      const show = (text: string) =>
        draw(list, html`<div><input id="first" value="${text}"><input id="second"><b>${text}</b></div>`)
      show('')
      // A field fires change as it loses the focus, so the row is drawn while Tab is on its way to
      // the second field.
      list.addEventListener('change', ({ target }) => show((target as HTMLInputElement).value))
    })
    await page.fill('#first', 'A')
    await page.keyboard.press('Tab')
    await page.keyboard.type('B')
    assert.equal(await page.inputValue('#second'), 'B')
    // Leaving the second field fires change once more, now with B, which the drawing then shows.
    await page.focus('#other')
    await page.clock.runFor(1)
    assert.equal(await page.innerText('#list b'), 'B')
  }))

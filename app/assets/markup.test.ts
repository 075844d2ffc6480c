/*
 * Pins down how `html` and its helpers write values: what is escaped, what passes as markup, what
 * leaves nothing. The cases compare whole strings, so a change of one sign in the output fails
 * them.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { esc, html, ico, ltr } from './markup.ts'

/**
 * Holds all five signs that `written` escapes, with both kinds of quotes to break out of either
 * attribute.
 */
const name = `"><img src=x onerror='alert(1)'> & Co`
const escaped = '&quot;&gt;&lt;img src=x onerror=&#39;alert(1)&#39;&gt; &amp; Co'

test('a value can leave neither its text nor its attribute', () => {
  const cases: [unknown, string][] = [
    [html`<b>${name}</b>`, `<b>${escaped}</b>`],
    [html`<b title="${name}" data-a='${name}'></b>`, `<b title="${escaped}" data-a='${escaped}'></b>`],
    [html`<p>${[name, html`<i>${name}</i>`]}</p>`, `<p>${escaped}<i>${escaped}</i></p>`],
    [html`<p>${{ toString: () => name }}</p>`, `<p>${escaped}</p>`],
    [ltr(name), `<span class="ltr">${escaped}</span>`],
    [esc(name), escaped],
  ]
  for (const [markup, text] of cases) assert.equal(String(markup), text)
})

test('markup stays as it is, however often it is put into markup', () => {
  // A second escaping would turn `&lt;` into `&amp;lt;`.
  const once = html`<i>${'<'}</i>`
  assert.equal(String(html`${esc(once)}${html`${once}`}`), '<i>&lt;</i><i>&lt;</i>')
})

test('0 is written, nothing is not', () => {
  // Absence is tested value by value, not by falsiness, which would also drop the 0.
  assert.equal(String(html`${0}|${undefined}|${null}|${false}|${''}|${[]}`), '0|||||')
})

test('a state that is off says so; a condition that fails adds nothing', () => {
  // The same `false` goes into three attributes; only `aria-selected` is on the list of states
  // that write it out.
  const tab = (isOn: boolean) =>
    html`<a class="${isOn && 'on'}" aria-selected="${isOn}" aria-label="${isOn && 'x'}"></a>`
  assert.equal(String(tab(true)), '<a class="on" aria-selected="true" aria-label="x"></a>')
  assert.equal(String(tab(false)), '<a class="" aria-selected="false" aria-label=""></a>')
})

test('icons that point somewhere turn round in right-to-left pages', () => {
  assert.match(String(ico('chevron-right')), /class="ic fl"/)
  // The closing quote in the pattern rules out `ic fl`.
  assert.match(String(ico('search')), /class="ic"/)
})

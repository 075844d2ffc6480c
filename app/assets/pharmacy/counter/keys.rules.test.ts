/*
 * Checks the pure rules of the counter's keys without a page: naming a press, refusing a key and
 * storing a choice. Key events are plain objects, and each table pairs an input with its exact
 * answer. The expected texts are the English halves, so rewording a label or a reserved key in the
 * rules changes the answers here.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { currentKeys, type KeyPress, nameOfPress, refusalOf, storedWith } from './keys.rules.ts'

/**
 * Builds a press with the named modifiers held. They are spread after the defaults and so win:
 * press('k', 'KeyK', 'ctrlKey') has only ctrlKey true.
 */
const press = (key: string, code: string, ...modifiers: ('ctrlKey' | 'metaKey' | 'altKey' | 'shiftKey')[]) => {
  const none = { ctrlKey: false, metaKey: false, altKey: false, shiftKey: false }
  return { key, code, ...none, ...Object.fromEntries(modifiers.map((each) => [each, true])) } satisfies KeyPress
}

// The letter comes from the key's place, so ن on KeyK is still Ctrl+K. Without a code only a Latin
// letter can be named, and ن gives an empty name.
test('a press has one name under every keyboard layout, or none', () => {
  const names: [KeyPress, string][] = [
    [press('F7', 'F7'), 'F7'],
    [press('F7', 'F7', 'shiftKey'), ''],
    [press('F7', 'F7', 'ctrlKey'), ''],
    [press('k', 'KeyK'), ''],
    [press('k', 'KeyK', 'ctrlKey'), 'Ctrl+K'],
    [press('ن', 'KeyK', 'ctrlKey'), 'Ctrl+K'],
    [press('ن', 'KeyK', 'altKey'), 'Alt+K'],
    [press('k', '', 'metaKey'), 'Ctrl+K'],
    [press('ن', '', 'ctrlKey'), ''],
    [press('K', 'KeyK', 'ctrlKey', 'shiftKey'), ''],
    [press('k', 'KeyK', 'ctrlKey', 'altKey'), ''],
    [press('1', 'Digit1', 'altKey'), ''],
    [press('Tab', 'Tab', 'ctrlKey'), 'Ctrl+Tab'],
  ]
  for (const [each, name] of names) assert.equal(nameOfPress(each), name, JSON.stringify(each))
})

test('an action gets only a key that is free', () => {
  // Hold has moved to Ctrl+K, which makes its usual F6 free for the search while Ctrl+K is taken.
  // F2 passes because it is the search's own key.
  const keys = currentKeys({ hold: 'Ctrl+K' })
  const answers: [key: string, refusal: string | undefined][] = [
    ['', 'Choose a key from F2 to F9, or Ctrl / Alt with a letter'],
    ['F1', 'F1 is reserved: this list'],
    ['F5', 'F5 is reserved: the browser: reload'],
    ['F10', 'F10 is reserved: medication safety'],
    ['F12', 'F12 is reserved: the browser'],
    ['Ctrl+Z', 'Ctrl+Z is reserved: undo'],
    ['F13', 'Function keys on offer: F2 to F9'],
    ['F3', 'F3 is already used for “Apply a discount”'],
    ['Ctrl+K', 'Ctrl+K is already used for “Hold this invoice”'],
    ['F2', undefined],
    ['F6', undefined],
    ['Alt+K', undefined],
  ]
  for (const [key, refusal] of answers) assert.equal(refusalOf('search', key, keys)?.[1], refusal, key)
})

// Giving both actions their usual keys again, F2 and then F6, leaves an empty object rather than
// two entries that repeat the defaults.
test('only keys that differ from the usual ones are stored', () => {
  const stored = storedWith({ hold: 'Ctrl+K' }, 'search', 'F6')
  assert.deepEqual(stored, { search: 'F6', hold: 'Ctrl+K' })
  assert.equal(currentKeys(stored).search, 'F6')
  assert.deepEqual(storedWith(storedWith(stored, 'search', 'F2'), 'hold', 'F6'), {})
})

/*
 * Runs the refused list together with the outbox on a simulated PC whose storage can be made
 * unreadable or full. The first test covers what the list accepts and how it is emptied, the
 * second how records go back to the outbox and the live store.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { createPc, WHO } from './outbox.fixture.ts'
import type { OutboxEntry } from './outbox-document.rules.ts'

const ID = 'sales\u0001s1'
/**
 * The fourth and last numbers are not zero, so that the retry can be seen to reset them.
 */
const ENTRY: OutboxEntry = ['{"total":5}', 'owner', 700, 1, 'signature', 690, 2]

function open() {
  const pc = createPc()
  const { boot, restored, refused } = pc.open()
  pc.pass(0)
  return { pc, boot, restored, ...refused }
}

test('a full list of refused records takes no other record, and never drops one', () => {
  const { badList, badSave, keepBad, badDrop, pc, badKey } = open()
  badSave(Array.from({ length: 2000 }, (_, place) => ({ id: `sales\u0001${place}`, e: ENTRY, why: 'refused', at: 1 })))
  assert.equal(keepBad(ID, ENTRY), false)
  // A known id replaces its old item: 1999 others remain, below the limit of 2000, and the new one
  // goes last.
  assert.equal(keepBad('sales\u00017', ENTRY, 'net'), true)
  assert.equal(badList().length, 2000)
  assert.equal(badList().at(-1)?.why, 'net')
  pc.isHeld = true
  assert.equal(keepBad('sales\u00017', ENTRY), false, 'a list that cannot be read is not written anew')
  pc.isHeld = false
  // Dropping the last item writes null, which removes the key from both stores.
  badSave(badList().slice(0, 1))
  badDrop('sales\u00010')
  assert.deepEqual([pc.stored.has(badKey), pc.files.has(badKey)], [false, false])
})

test('a refused record is tried again as it was signed, and leaves the list once the outbox is saved', () => {
  const { badList, keepBad, badRetry, pc, boot, restored } = open()
  keepBad(ID, ENTRY)
  keepBad('net\u0001rx\u0001r1', ['{}', '', 5], 'net')
  assert.equal(badRetry('net\u0001rx\u0001r1'), false)
  // When the outbox can't be saved, the entry just added is taken out again and the list stays as
  // it was.
  pc.full.journal = true
  assert.equal(badRetry(ID), false)
  assert.deepEqual([badList().length, boot.pending()], [2, 0])
  pc.full.journal = false
  assert.equal(badRetry(ID), true)
  assert.deepEqual(boot.out.r[ID], ['{"total":5}', 'owner', 700, 0, 'signature', 690, 0])
  assert.deepEqual(restored, [['sales', 's1', '{"total":5}', 'owner', WHO]])
  assert.equal(badList().length, 1)

  boot.push('sales', 's1', 'newer', 'owner')
  keepBad(ID, ENTRY)
  assert.equal(badRetry(ID), true)
  assert.deepEqual([boot.out.r[ID]?.[0], restored.length], ['newer', 1], 'nor does it replace a newer one')

  const many = Array.from({ length: 50 }, (_, place) => `sales\u0001m${place}`)
  for (const id of many) keepBad(id, ENTRY)
  // 51 ids were wanted and 50 could go, so the answer is false although those 50 were sent.
  assert.equal(badRetry(...many, 'net\u0001rx\u0001r1'), false)
  assert.deepEqual([badList().map(({ why }) => why), restored.length], [['net'], 51], 'all that can be are sent again')
})

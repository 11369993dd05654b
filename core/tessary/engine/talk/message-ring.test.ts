import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { MessageRecord } from '#packages/contracts/tessary-crypto.ts'
import { firstLineOf } from './message-ring.ts'

const file = (name: string, type: string) => ({ name, type, size: 1, hash: '' })
const picture = file('a.jpg', 'image/jpeg')

for (const [said, given, lower] of [
  ['Dinner at eight?', { words: ' \n  Dinner \t at eight?\nBring wine.' }],
  [`${'ä'.repeat(139)}…`, { words: 'ä'.repeat(200) }],
  ['Backup done', { words: '', notice: { title: 'Backup done', text: 'All of it.' } }],
  ['A picture', { words: '', files: [picture] }],
  ['a picture', { words: '', files: [picture] }, true],
  ['2 pictures', { words: '', files: [picture, picture] }],
  ['2 files', { words: '', files: [picture, file('b.pdf', 'application/pdf')] }, true],
  ['b.pdf', { words: '', files: [file('b.pdf', 'application/pdf')] }],
  ['', { words: '' }],
] as const) {
  test(`a notification says “${said.slice(0, 20)}”`, () => {
    assert.equal(firstLineOf(given as unknown as MessageRecord, { lower }), said)
  })
}

import assert from 'node:assert/strict'
import { test } from 'node:test'
import { lineFrom } from './line-from.ts'

for (const [said, line] of [
  [
    'I’ve added a checkout screen\nwith a summary. It uses the cart.',
    'Added a checkout screen with a summary',
  ],
  ['Okay, I have made the buttons larger!', 'Made the buttons larger'],
  ['Done! I’ve added a checkout screen.', 'The fallback'],
  ['Surely the calmest page so far.', 'Surely the calmest page so far'],
  [
    '**Added** a [checkout](#/checkout) with a *calm* 2*3 grid.',
    'Added a checkout with a calm 2*3 grid',
  ],
  ['- Made the **buttons** __larger__', 'Made the buttons larger'],
  ['Updated src/screens/Home.tsx for you.', 'The fallback'],
  [`Made the menu calmer, ${'and every dish larger '.repeat(4)}`, 'The fallback'],
  [`Made the menu calmer, with ${'larger dishes and '.repeat(6)}`, 'Made the menu calmer'],
  ['', 'The fallback'],
] as const) {
  test(`a version’s line of “${said.slice(0, 40)}”`, () => {
    assert.equal(lineFrom(said, 'the fallback'), line)
  })
}

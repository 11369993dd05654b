import assert from 'node:assert/strict'
import { test } from 'node:test'
import { isWhole, pageOf } from './way-fields.ts'

const BOT = {
  steps: [
    { text: 'Make a bot.' },
    { text: 'Copy its ID.', field: 'code', name: 'app' },
    { text: 'Copy its token.', field: 'token', starts: 'xo-' },
    { text: 'Name it.', field: 'text', optional: true },
  ],
} as const

for (const [values, whole, why] of [
  [['7', 'xo-1'], true, 'the last field may stay empty'],
  [['7', ' xo-1 ', 'Bob'], true, 'blanks around a pasted key don’t count'],
  [['7', ' '], false, 'a field is empty'],
  [['7', 'ab-1'], false, 'it is another kind of key'],
] as const) {
  test(`a way ${whole ? 'can' : 'can’t'} be tried: ${why}`, () =>
    assert.equal(isWhole({ steps: [...BOT.steps] }, values), whole))
}

test('a page is opened with the person’s own values in it, and not before', () => {
  const way = { steps: [...BOT.steps] }
  const step = { text: 'Add it.', open: 'https://chat.example/add?id={app}&scope=bot' }
  assert.equal(pageOf(step, way, []), undefined)
  assert.equal(pageOf(step, way, ['7&x']), 'https://chat.example/add?id=7%26x&scope=bot')
})

import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { TalkEntry } from '../../../engine/types/chats.ts'
import type { TessaryView } from '../../views.ts'
import { withPassed } from './passed.ts'

const view = {
  phones: [{ id: 'p', name: 'Pixel' }],
  macs: [{ id: 'm', name: '' }],
  friends: [{ handle: 'bob', name: 'Bob' }],
} as unknown as TessaryView

const look: TalkEntry = { kind: 'request', from: 'p', to: ['mac'], asked: 'today' }

test('what passes again stands once, with how often, and the newest first', () => {
  const first = withPassed([], [{ ...look, n: 2 }], view, 1)
  const then: TalkEntry[] = [{ kind: 'message', from: 'mac', to: ['x'], who: 'bob' }]
  const later = withPassed(withPassed(first, then, view, 2), [look], view, 3)
  assert.deepEqual(later, [
    { words: 'Pixel looked at what is on today', times: 3, at: 3 },
    { words: 'A message went to Bob', times: 1, at: 2 },
  ])
})

for (const [words, entry] of [
  ['A message came from @cleo', { kind: 'message', from: 'x', to: ['mac'], who: 'cleo' }],
  ['A device of yours went off', { kind: 'off', from: 'm', to: ['mac'] }],
  [
    'This computer told Pixel and a device of yours what changed',
    { kind: 'events', from: 'mac', to: ['p', 'gone'] },
  ],
  ['Pixel asked this computer something', { ...look, asked: undefined }],
] as const) {
  test(`passing: ${words}`, () =>
    assert.equal(withPassed([], [entry as unknown as TalkEntry], view, 1)[0]?.words, words))
}

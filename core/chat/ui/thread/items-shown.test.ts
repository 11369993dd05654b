import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { ChatView } from '../../engine/view/types.ts'
import { itemsShown } from './items-shown.ts'

const words = { kind: 'me', text: 'What is new?', at: 1 } as const

for (const [why, state, items, again] of [
  ['a turn that came to nothing can be asked for again', 'done', [words], 'What is new?'],
  ['one that works isn’t over', 'working', [words], undefined],
  [
    'an answer is one',
    'done',
    [words, { kind: 'reply', anchor: 'r-1', markdown: 'Rain.' }],
    undefined,
  ],
] as const) {
  test(why, () => {
    const last = itemsShown({ state, items: [...items] as ChatView['items'] }).at(-1)
    assert.equal(last?.kind === 'failed' ? last.again : undefined, again)
  })
}

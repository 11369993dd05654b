import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { SessionRead } from '../../engine/types.ts'
import { readSessionOn } from './read-on.ts'

/** A session whose items are these words, of which the first so many are settled. */
function slice(words: string[], settled: number, start = 0) {
  const items = words.slice(start).map((text) => ({ kind: 'said', at: 1, text }))
  return { items, start, settled, count: words.length } as unknown as SessionRead
}

for (const [why, words, settled, reads] of [
  ['only what may have changed is read', ['a', 'b', 'c'], 3, [1]],
  ['what was settled and opened again is read whole', ['A', 'b'], 0, [1, 0]],
  ['what was taken out is gone', [], 0, [1]],
] as const) {
  test(`a session is read on: ${why}`, async () => {
    const before = slice(['a', 'old'], 1)
    const positions: number[] = []
    const next = await readSessionOn(before, async (after) => {
      positions.push(after)
      return slice([...words], settled, Math.min(after, words.length))
    })
    assert.deepEqual(
      { reads: positions, words: next?.items.map((item) => 'text' in item && item.text) },
      { reads: [...reads], words: [...words] },
    )
  })
}

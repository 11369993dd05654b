import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { SessionRead } from '../../engine/types.ts'
import { joinRead, readSessionOn } from './read-on.ts'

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
    const read = async (from: object) => {
      const after = Number(Reflect.get(from, 'after'))
      positions.push(after)
      return slice([...words], settled, Math.min(after, words.length))
    }
    const next = await readSessionOn(before, read)
    assert.deepEqual(
      { reads: positions, words: next?.items.map((item) => 'text' in item && item.text) },
      { reads: [...reads], words: [...words] },
    )
  })
}

test('the end of a long session is shown before the rest is read', async () => {
  const words = Array.from({ length: 300 }, (_, n) => `${n}`)
  const shown: (SessionRead | null)[] = []
  const read = async (from: { after: number } | { last: number }) =>
    slice(words, 300, 'last' in from ? 300 - from.last : from.after)
  shown.push(await readSessionOn(undefined, read, (end) => void shown.push(end)))
  const [end, whole] = shown
  assert.deepEqual(
    [end?.items.at(-1), whole?.items],
    [whole?.items.at(-1), slice(words, 300).items],
  )
  assert.equal(end && joinRead(end, slice(words, 300, 299)), undefined, 'most of it isn’t here yet')
})

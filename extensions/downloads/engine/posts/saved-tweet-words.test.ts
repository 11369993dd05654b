import assert from 'node:assert/strict'
import { test } from 'node:test'
import { TEA } from '../records/sample-record.ts'
import { savedTweetWords } from './saved-tweet-words.ts'

const LIBRARY = 'the Library couldn’t take its pictures in'

for (const [pictures, videos, more, words] of [
  [0, 0, {}, ''],
  [1, 0, {}, ', with 1 picture; it’s in your Library too'],
  [2, 1, {}, ', with 2 pictures and 1 video; they’re in your Library too'],
  [2, 0, { missed: 1 }, ', with 2 pictures (X didn’t send 1); it’s in your Library too'],
  [0, 1, { missed: 1 }, ', with 1 video (X didn’t send 1)'],
  [1, 0, { library: LIBRARY }, `, with 1 picture; ${LIBRARY}`],
] as const) {
  const tweet = { name: 'Ann', handle: 'ann', text: '', posted: 1, pictures, videos }
  test(`a tweet saved${words}`, () => {
    const line = savedTweetWords({ row: { ...TEA, tweet }, ...more })
    assert.equal(line, `Saved the tweet by @ann${words}`)
  })
}

import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { TalkEntry } from '../types/chats.ts'
import { talkFeed } from './talk-feed.ts'

/** A feed whose time only the test moves on. */
function feedAt(now: number) {
  const batches: TalkEntry[][] = []
  let waiting: { ms: number; work: () => void } | undefined
  const feed = talkFeed({
    now: () => now,
    emit: (batch) => batches.push(batch),
    after(ms, work) {
      waiting = { ms, work }
      return () => {
        waiting = undefined
      }
    },
  })
  return {
    ...feed,
    batches,
    /** Goes to a time, and does what waited; gives how long that was to wait. */
    at(time: number) {
      now = time
      const { ms, work } = waiting ?? {}
      waiting = undefined
      work?.()
      return ms
    },
  }
}

test('what passes over the link is told at once after a quiet time, then once a second', () => {
  const feed = feedAt(5_000)
  const request: TalkEntry = { kind: 'request', from: 'phone', to: ['mac'] }
  feed.tell(request)
  const first = feed.at(5_000)
  feed.at(5_300)
  feed.tell(request)
  feed.tell(request)
  feed.tell({ ...request, from: 'other' })
  const second = feed.at(6_000)
  feed.stop()
  feed.tell(request)
  assert.deepEqual(
    { first, second, after: feed.at(9_000), batches: feed.batches },
    {
      first: 0,
      second: 700,
      after: undefined,
      batches: [
        [request],
        [
          { ...request, n: 2 },
          { ...request, from: 'other' },
        ],
      ],
    },
  )
})

const ring: TalkEntry = { kind: 'ring', from: 'mac', to: ['a'] }
const copy: TalkEntry = { kind: 'message', from: 'mac', to: ['a'], chat: 'bob', message: '1' }

for (const [why, told, expected] of [
  [
    'a device that went and came back only came',
    [{ kind: 'off', from: 'a', to: ['mac'] }, ring, { kind: 'on', from: 'a', to: ['mac'] }],
    [ring, { kind: 'on', from: 'a', to: ['mac'] }],
  ],
  [
    'events name every phone that got some',
    [
      { kind: 'events', from: 'mac', to: ['a'] },
      { kind: 'events', from: 'mac', to: ['b', 'a'] },
    ],
    [{ kind: 'events', from: 'mac', to: ['a', 'b'] }],
  ],
  ['copies to one’s own devices stand alone', [copy, copy], [copy, copy]],
  [
    'copies to a friend’s device are counted',
    [{ ...copy, who: 'bob' }, copy, { ...copy, who: 'bob', message: '2' }],
    [{ ...copy, who: 'bob', n: 2 }, copy],
  ],
  ['rings stand alone', [ring, ring], [ring, ring]],
] satisfies [string, TalkEntry[], TalkEntry[]][]) {
  test(`folding: ${why}`, () => {
    const feed = feedAt(0)
    for (const entry of told) feed.tell(entry)
    feed.flush()
    assert.deepEqual(feed.batches, [expected])
  })
}

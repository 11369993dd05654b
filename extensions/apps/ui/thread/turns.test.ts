import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { MakingThread } from '../../engine/types/making.ts'
import { turnsOf } from './turns.ts'

test('a turn tells what grew in order, and its answer last', () => {
  const words = (n: number, at: number, text: string, more = {}) => ({
    key: text,
    you: true,
    text,
    at,
    n,
    ...more,
  })
  const line = (n: number, at: number, name: string, picture?: string) => ({
    key: name,
    did: 'made' as const,
    kind: 'file' as const,
    name,
    words: name,
    at,
    n,
    picture,
  })
  const thread: MakingThread = {
    id: 'coffee',
    making: false,
    said: [
      words(1, 1, 'Count my cups'),
      words(1, 4, 'By day', { steer: { step: 2 } }),
      words(1, 7, 'It counts them.', { you: false }),
      words(2, 10, 'Thanks', { steer: { next: true } }),
      words(2, 11, 'Your plan is used up.', { you: false }),
    ],
    ended: { n: 2, how: 'failed', line: 'Your plan is used up.' },
    milestones: [
      line(1, 2, 'add'),
      line(1, 3, 'list'),
      line(1, 5, 'look', '/1.png'),
      // Only the look at the folder after the answer shows it.
      line(1, 8, 'name'),
    ],
  }

  const turns = turnsOf(thread).map(({ opening, parts, reply }) => ({
    opening: opening?.text,
    parts: parts.map((part) =>
      part.kind === 'lines' ? part.lines.map(({ name }) => name).join() : part.key,
    ),
    reply: reply?.text,
  }))
  assert.deepEqual(turns, [
    {
      opening: 'Count my cups',
      parts: ['add,list', 'By day', 'look', 'name'],
      reply: 'It counts them.',
    },
    { opening: undefined, parts: ['Thanks'], reply: undefined },
  ])
})

import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { TalkTurn } from '#packages/agent/src/inside/types.ts'
import { handbackFrom } from '#packages/contracts'
import { talkItems } from './talk-items.ts'

const done = (text: string) => ({ text, state: 'done' })

const turn: TalkTurn = {
  run: 'run-1',
  asked: 'Find a flight',
  state: 'done',
  model: '@ollama/gemma4',
  started: 1000,
  ended: 5000,
  steps: [done('Looked at the trips.'), done('Found flights')],
  calls: 2,
  cost: 0.02,
  trace: [],
  steers: [],
  handback: {
    ...handbackFrom({
      summary: 'Three flights.',
      made: [{ id: 'trips:1', kind: 'trip', title: 'Lisbon' }],
    }),
    opens: [{ thing: 'trips:1', link: '#/trips/1' }],
  },
}

/** What is shown of a turn, a line an item. */
function linesOf(change: Partial<TalkTurn>, isLast = true) {
  const { items } = talkItems({ ...turn, ...change }, 3, isLast)
  return items.map((item) => {
    if (item.kind === 'me') return `me: ${item.text}${item.steer?.next ? ' (next)' : ''}`
    if (item.kind === 'story') return `${item.state}: ${item.summary}, ${item.steps.length} steps`
    if (item.kind === 'reply') return `reply: ${item.markdown} ${item.made}`
    if (item.kind === 'failed') return `failed: ${item.line} ${item.again}`
    return item.kind === 'work' ? `work: ${item.work.title}, ${item.work.end?.changed}` : item.kind
  })
}

for (const [what, change, lines] of [
  [
    'a turn that answered',
    {},
    ['me: Find a flight', 'done: Found flights, 2 steps', 'reply: Three flights. trips:1'],
  ],
  [
    'words that were read between two steps, and some that came too late',
    {
      steers: [
        { text: 'In May', step: 1 },
        { text: 'Thanks', next: true },
      ],
    },
    [
      'me: Find a flight',
      'done: Looked at the trips, 1 steps',
      'me: In May',
      'me: Thanks (next)',
      'done: Found flights, 1 steps',
      'reply: Three flights. trips:1',
    ],
  ],
  [
    'a turn that has just begun',
    { state: 'working', steps: [], now: 'Thinking', handback: undefined, ended: undefined },
    ['me: Find a flight', 'working: Thinking, 0 steps'],
  ],
  [
    'what it changed stands on a card',
    { steps: [], handback: { ...handbackFrom({ summary: 'Done.' }), changed: ['One row more'] } },
    ['me: Find a flight', 'reply: Done. ', 'work: What came of it, One row more'],
  ],
  [
    'a failure can be asked again',
    { state: 'failed', steps: [], line: 'No money left.', handback: handbackFrom({}) },
    ['me: Find a flight', 'failed: No money left. Find a flight'],
  ],
] as [string, Partial<TalkTurn>, string[]][]) {
  test(`in the thread: ${what}`, () => assert.deepEqual(linesOf(change), lines))
}

test('what was made leads to where it lives', () => {
  const [made] = talkItems(turn, 3, true).made
  assert.deepEqual(
    { open: made?.open, app: made?.app, shown: made?.shown },
    { open: '#/trips/1', app: 'trips', shown: 'r-3' },
  )
})

import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Work } from '../items.ts'
import { readStage } from './stage.ts'
import { factsOfWork, wordsOfWork } from './work-words.ts'

const base: Work = {
  id: 'w',
  app: 'notes',
  title: 'A poster',
  state: 'done',
  started: 0,
  secs: 4,
  steps: [],
  made: [],
}

const CARDS: [why: string, work: Partial<Work>, facts: string][] = [
  [
    'a price is told once',
    { state: 'working', cost: 0.04, sofar: { mark: '$', text: '$0.04 when it lands' } },
    '$0.04 when it lands',
  ],
  [
    'what is on a plan costs nothing more',
    { cost: 0, by: { name: 'Codex', tier: 'on your plan' }, size: 'in shop', on: 'this computer' },
    'in shop · on this computer · Codex, on your plan',
  ],
  [
    'what came counts, not what was to come',
    { result: '1 page', size: '3 pages', ended: 'stopped after 1 of 3 pages', cost: 0.3 },
    'stopped after 1 of 3 pages · $0.30',
  ],
  [
    'a mark that is no count is shown',
    { state: 'working', sofar: { mark: '✓', text: 'Added a step' } },
    '✓ Added a step',
  ],
  [
    'what its words say already is left to them',
    { result: 'Sorted.', stage: { app: 'notes', summary: 'Sorted.' }, size: 'a list' },
    'a list',
  ],
]

for (const [why, work, facts] of CARDS) {
  test(`the facts of a work card: ${why}`, () => {
    const card = { ...base, ...work }
    assert.equal(factsOfWork(card, readStage(card.stage)).join(' · '), facts)
  })
}

test('a summary that came by two ways is told once', () => {
  const end = { said: 'Sorted.', changed: [], opens: [] }
  assert.deepEqual(wordsOfWork({ ...base, end }, { words: ['Sorted.'] }), ['Sorted.'])
})

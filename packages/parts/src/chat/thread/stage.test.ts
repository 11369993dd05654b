import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { WorkStage } from '../items.ts'
import { readStage } from './stage.ts'
import { tilesOfMade } from './tiles.ts'

const stageOf = (stage: Omit<WorkStage, 'app'>) => readStage({ app: 'later', ...stage })

test('pages and outputs tell how they stand', () => {
  const { tiles } = stageOf({
    pages: [
      { name: 'Home', picture: '/home.png', word: 'v2', size: { w: 1440, h: 900 } },
      { name: 'Menu', picture: null, word: 'drawing', progress: 0.4, left: 12 },
    ],
    outputs: [{ kind: 'image', ready: true, src: '/a', progress: 1 }],
  })
  assert.deepEqual(
    tiles.map(({ name, src, note, part }) => ({ name, src, note, part })),
    [
      { name: 'Home', src: '/home.png', note: 'v2', part: undefined },
      { name: 'Menu', src: undefined, note: 'drawing · 12 s left', part: 0.4 },
      { name: '', src: '/a', note: undefined, part: undefined },
    ],
  )
})

test('words stand in several fields, and steps by two names', () => {
  const { words, steps } = stageOf({
    said: [{ kind: 'said', text: 'Fixed it.' }],
    answer: 'Darjeeling.',
    outputs: [{ kind: 'text', text: 'A caption' }],
    steps: [{ text: 'Read', state: 'done' }],
    card: { stages: [{ label: 'Shape', state: 'working', now: 'Shaping', pct: 40 }] },
  })
  assert.deepEqual(words, ['Fixed it.', 'Darjeeling.', 'A caption'])
  assert.deepEqual(
    steps.map(({ text, state, detail }) => ({ text, state, detail })),
    [
      { text: 'Read', state: 'done', detail: undefined },
      { text: 'Shape', state: 'doing', detail: 'Shaping 40 %' },
    ],
  )
})

test('a stage of any other shape shows nothing, and breaks nothing', () => {
  const odd = { pages: 'none', options: [null, 3], said: { a: 1 }, lines: [1], card: [], gate: 'x' }
  const { tiles, picks, steps, words, lines, facts } = stageOf(odd)
  assert.deepEqual([tiles, picks, steps, words, lines, facts].flat(), [])
})

test('a thing that its card shows already only tells where it lives', () => {
  const thing = { id: 'p', app: 'design', kind: 'page', title: 'Home', open: '#/design/1' }
  const item = { ...thing, name: 'Home', at: 0, thing }
  const { tiles } = stageOf({ pages: [{ name: 'Home', picture: '/home.png' }] })
  const merged = tilesOfMade([item, { ...item, id: 't', name: 'Orders' }], tiles)
  assert.deepEqual(
    merged.tiles.map(({ src, to }) => ({ src, to })),
    [{ src: '/home.png', to: '#/design/1' }],
  )
  assert.deepEqual(
    merged.lines.map(({ id }) => id),
    ['t'],
  )
})

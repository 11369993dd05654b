import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Identity } from '#packages/engine'
import type { MadeItem, Work } from '#packages/parts/src/chat/items.ts'
import { failedWords } from './failed-words.ts'
import { paragraphsOf, replyOf } from './reply.ts'
import { foldOf } from './story.ts'
import { tilesOf } from './tiles.ts'

test('a reply’s first list stands apart; what follows it is told after', () => {
  assert.deepEqual(paragraphsOf('One\r\nline\n\n- a\n- b\n\nAfter\n\n1. c\n2) d\n\n\n'), {
    paras: ['One line'],
    list: ['a', 'b'],
    after: ['After', '1. c 2) d'],
  })
  assert.deepEqual(paragraphsOf(' \n\n'), { paras: [] })
})

test('a reply links to the app that made all its things', () => {
  const ref = (id: string, app: string) => ({ id, app, kind: 'image', title: id, open: '#/' })
  const [a, b, c] = [ref('a', 'downloads'), ref('a', 'downloads'), ref('c', 'design')]
  const link = { label: 'Open Studio', app: 'studio' }
  const apps = [
    { id: 'studio', name: 'Studio' },
    { id: 'downloads', name: 'Downloads', shownIn: 'studio' },
    { id: 'design', name: 'Design' },
  ] as Identity[]
  assert.partialDeepStrictEqual(replyOf('Saved', [a, b], apps), { made: ['a'], link })
  assert.equal(replyOf('Saved', [a, c], apps).link, undefined)
})

for (const [line, fix, shown] of [
  ['Ollama is busy.', 'Try again in a moment.', { line: 'Ollama is busy.' }],
  ['fetch failed', 'Look at the log.', { line: 'The model did not answer.' }],
  ['Something went wrong.', '', { line: 'The model did not answer.' }],
  [
    'org/tiny can’t see pictures.',
    'Pick a model that takes pictures in Models.',
    { line: 'org/tiny can’t see pictures.', fix: 'Pick a model that takes pictures in Models.' },
  ],
  [
    'OpenAI didn’t answer.',
    'Check your connection, then try again.',
    { line: 'OpenAI didn’t answer.', fix: 'Check your connection, then ask again.' },
  ],
  [
    'OpenAI refused the request.',
    'This is a problem in the Tessary, not your account.',
    {
      line: 'OpenAI refused the request.',
      fix: 'This is a problem on our side, not your account.',
    },
  ],
  ['No model is set up yet.', 'Pick one', { line: 'No model is set up.', fix: 'Pick one' }],
] as const) {
  test(`why a turn broke: ${line}`, () => assert.deepEqual(failedWords(line, fix), shown))
}

test('a folded story says how its turn went', () => {
  const step = (text: string, state: 'done' | 'failed' | 'doing') => ({ text, state })
  const done = step('Saved it.', 'done')
  assert.equal(foldOf([done, step('Looking', 'doing')], 'done'), 'Saved it')
  assert.equal(foldOf([done, step('No room.', 'failed')], 'done'), 'Couldn’t: No room')
  assert.equal(foldOf([step('You said not to', 'failed')], 'done'), 'You said not to')
  assert.equal(foldOf([], 'done'), 'Thought about it')
})

test('the card on Home shows each picture once and knows whether more will come', () => {
  const madeItem = (id: string, kind: string, src: string) =>
    ({ id, kind, src, name: id, thing: { title: id } }) as MadeItem
  const work = (state: Work['state'], stage: Work['stage']) => ({
    kind: 'work' as const,
    work: { state, stage, title: 'A chair' } as Work,
  })
  const pages = [
    { name: 'Home', state: 'drawn', picture: '/b' },
    { name: 'About', state: 'drawn', picture: '/c' },
  ]
  const view = {
    made: [madeItem('b', 'page', '/b'), madeItem('a', 'video', '/a'), madeItem('x', 'file', '/x')],
    items: [work('done', { app: 'design', pages })],
  }
  const { tiles, more, settled } = tilesOf(view)
  assert.deepEqual(tiles, [
    { src: '/a', what: 'a', kind: 'clip' },
    { src: '/b', what: 'b', kind: 'design' },
    { src: '/c', what: 'About', kind: 'design' },
  ])
  assert.deepEqual({ more, settled }, { more: 0, settled: true })

  const card = { state: 'done' }
  for (const unsettled of [
    work('working', { app: 'studio' }),
    work('done', { app: 'design', pages: [{ name: 'Home', state: 'drawn' }] }),
    work('done', { app: 'threed', card }),
  ]) {
    assert.equal(tilesOf({ made: [], items: [unsettled] }).settled, false)
  }
})

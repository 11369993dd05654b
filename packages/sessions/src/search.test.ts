import assert from 'node:assert/strict'
import { after, before, test } from 'node:test'
import { openStore, type Store } from '#packages/store'
import { excerptOf } from './search.ts'
import { sessions } from './sessions.ts'
import type { Sessions } from './types.ts'

let store: Store
let all: Sessions

before(() => {
  store = openStore({ memory: true })
  all = sessions(store)
  all.open('roses', { app: 'design', kind: 'design', title: 'Über roses' })
  const messages = [
    ['both', 'Tulips and "VIOLETS"', 1],
    ['often', 'violets', 5],
    ['newer', 'Violets', 9],
    ['lilies', 'ÜBER ALLES 100%', 2],
  ] as const
  for (const [session, text, at] of messages) all.add({ kind: 'user', session, text, at })
  for (let n = 0; n < 7; n++)
    all.add({ kind: 'note', session: 'often', text: `violets ${n}`, at: 5 })
  all.add({ kind: 'wake', session: 'woken', text: 'hidden words', shown: 'Peonies came' })
  all.add({ kind: 'result', session: 'woken', call: { id: 'c', name: 'violets', args: {} } })
})
after(() => store.close())

for (const [words, found, why] of [
  ['violets tulips', 'both often newer', 'two words outrank many hits'],
  ['über', 'lilies roses', 'every alphabet has its lower case, and titles count'],
  ['"violets"', 'both', 'quotes are found as they were written'],
  ['100%', 'lilies', 'a sign of SQL is a sign'],
  ['peonies', 'woken', 'a wake is found by what a screen shows'],
  ['hidden', '', 'and not by what the model read'],
  ['a  v', '', 'single letters don’t count'],
] as const) {
  test(`search for ${words}: ${why}`, () => {
    assert.equal(
      all
        .search(words)
        .map((match) => match.session.id)
        .join(' '),
      found,
    )
  })
}

test('a pasted page is searched for by its first words', () => {
  const page = Array.from({ length: 2000 }, (_, n) => `word${n}`).join(' ')
  assert.equal(all.search(`tulips ${page}`)[0]?.session.id, 'both')
})

test('a match tells its score and its newest hits, and can be of one app', () => {
  const [match] = all.search('violets', { limit: 1 })
  assert.deepEqual([match?.session.id, match?.score, match?.hits.length], ['often', 108, 5])
  assert.equal(match?.hits[0]?.excerpt, 'violets 6')
  assert.deepEqual(
    all.search('über', { app: 'design' }).map((one) => [one.session.id, one.score, one.hits]),
    [['roses', 100, []]],
  )
})

for (const [why, text, excerpt] of [
  ['short enough', `word  ${'a'.repeat(154)}`, `word  ${'a'.repeat(154)}`],
  ['at the start', `word${'a'.repeat(157)}`, `word${'a'.repeat(156)}…`],
  [
    'in the middle',
    `${'b'.repeat(100)}word${'a'.repeat(200)}`,
    `…${'b'.repeat(54)}word${'a'.repeat(102)}…`,
  ],
  ['at the end', `${'b \n'.repeat(60)}Word`, `…${'b '.repeat(17)}b Word`],
] as const) {
  test(`an excerpt ${why}`, () => assert.equal(excerptOf(text, 'word'), excerpt))
}

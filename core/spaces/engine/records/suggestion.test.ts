import assert from 'node:assert/strict'
import { test } from 'node:test'
import { testSpaces } from '../test-spaces.ts'
import { nameIn } from './name-in.ts'
import { make } from './spaces.ts'
import { dismiss, suggested, suggestion } from './suggestion.ts'

for (const [title, name] of [
  ['Notes on the Riverside garden plan', 'Riverside'],
  ['Invoice for “Harbor Café”', 'Harbor Café'],
  ['Shop', 'Shop'],
  ['NASA launch', 'NASA'],
  ['Leaving the UK', 'Leaving'],
  ['Riverside’s opening hours', 'Riverside'],
  ['Write to Ann and Émile', 'Émile'],
  ['Summary of “2026”', undefined],
  ['My iPhone', undefined],
] as const) {
  test(`the name in ${title}`, () => assert.equal(nameIn(title), name))
}

test('a name that several apps’ things bear is suggested until it is let go', async (t) => {
  const { e, here } = await testSpaces(t)
  let count = 0
  function add(app: string, kind: string, title: string) {
    e.things.add({ id: `${app}:${++count}`, app, kind, title, open: '#/' })
  }
  for (const name of ['riverside', 'Harbor']) {
    for (const n of [1, 2]) add('chat', 'chat', `Ask “${name}” about ${n}`)
  }
  add('chat', 'chat', 'More on Harbor')
  assert.equal(here(suggestion), null)
  add('studio', 'image', 'A picture of Riverside')
  assert.deepEqual(here(suggestion), {
    name: 'Riverside',
    why: '2 chats and 1 picture mention it',
    count: 3,
    lots: [
      { key: 'app:chat', count: 2 },
      { key: 'app:studio', count: 1 },
    ],
  })
  add('studio', 'image', 'The big Harbor')
  assert.equal(here(suggested)?.name, 'Harbor')
  here(() => make('HARBOR'))
  assert.equal(here(suggested)?.ids[0], 'studio:6')
  here(() => dismiss('Riverside'))
  assert.equal(here(suggestion), null)
})

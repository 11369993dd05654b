import assert from 'node:assert/strict'
import { test } from 'node:test'
import { inEngine } from '#packages/engine'
import { testApp } from '#packages/engine/test-app.ts'
import { inbox } from '../bound.ts'
import { messageOf } from '../test-inbox.ts'
import type { InboxItem } from '../types.ts'
import {
  inPlace,
  isPlaceOn,
  keeps,
  knownPlaces,
  notePlace,
  placeId,
  placeOf,
  setPlace,
} from './places.ts'

for (const [what, item, id] of [
  ['a channel', { place: '#web', account: 'acme' }, 'slack:acme:#web'],
  ['without an account', { place: '#web' }, 'slack:#web'],
  ['a direct message', { place: 'Ann', story: 'dm' }, 'slack:dm'],
  ['a reply in a direct message', { place: 'Ann', facts: { direct: true } }, 'slack:dm'],
  ['a mail', { service: 'gmail', place: 'ann@acme.co' }, 'gmail:Inbox'],
  ['a chat with a colon', { service: 'whatsapp', place: 'Trip: May' }, 'whatsapp:Trip May'],
] as const) {
  test(`the place of ${what} is ${id}`, () => {
    const message = messageOf({ from: { name: 'Ann', handle: 'ann@acme.co' }, ...item })
    assert.equal(placeId(message), id)
    assert.ok(inPlace(message, id, false))
  })
}

for (const [id, parts] of [
  ['slack:acme:#web', { service: 'slack', account: 'acme', place: '#web' }],
  ['slack:#web', { service: 'slack', place: '#web' }],
  ['gmail', { service: 'gmail', place: '' }],
] as const) {
  test(`${id} is read`, () => assert.deepEqual(placeOf(id), parts))
}

test('what names no account belongs to the first one', () => {
  const old = messageOf({ place: '#web' })
  assert.deepEqual(
    [true, false].map((first) => inPlace(old, 'slack:acme:#web', first)),
    [true, false],
  )
})

test('a place is read until it is switched off, and the last word counts', async (t) => {
  const { e } = await testApp(t)
  inEngine(e, () => {
    const reads = () => [
      isPlaceOn('slack:acme:#web'),
      isPlaceOn('slack:other:#web'),
      isPlaceOn('slack:#web'),
    ]
    assert.deepEqual(reads(), [true, true, true])
    setPlace('slack:acme:#web', false)
    assert.deepEqual(reads(), [false, true, true])
    setPlace('slack:#web', false)
    setPlace('slack:acme:#web', true)
    assert.deepEqual(reads(), [true, false, false])
    setPlace('slack:#web', false)
    assert.deepEqual(reads(), [false, false, false])

    const message = messageOf({ account: 'acme', place: '#web' })
    assert.equal(keeps(message), false)
    assert.ok(keeps({ ...message, mentionsYou: true }))
    assert.ok(keeps({ ...message, place: '#new' }))
  })
})

test('places are known from kept messages and from switches', async (t) => {
  const { e } = await testApp(t)
  inEngine(e, () => {
    const put = (item: Partial<InboxItem>) => inbox().items.put(messageOf(item))
    put({ place: '#web' })
    put({ place: '#web', account: 'acme' })
    put({ place: '#mine', mine: true })
    put({ id: 'app-1', service: 'spaces', place: 'Home' })
    setPlace('github:a/b', false)
    const places = ['github:a/b', 'slack:#web', 'slack:acme:#web']
    assert.deepEqual(knownPlaces(), places)
    notePlace(put({ place: '#new' }))
    assert.deepEqual(knownPlaces(), ['github:a/b', 'slack:#new', ...places.slice(1)])
  })
})

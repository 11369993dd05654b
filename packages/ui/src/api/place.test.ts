import assert from 'node:assert/strict'
import { test } from 'node:test'
import { addressOf, partsOf, placeOf, routeOf } from './place.ts'

for (const [hash, id, parts, why] of [
  ['', '', [], 'no place'],
  ['#/chat', 'chat', [], 'the start of a screen'],
  ['#/settings/accounts/slack/connect', 'settings', ['accounts', 'slack', 'connect'], 'parts'],
  ['#/lab/file:a%2Fb.csv', 'lab', ['file:a/b.csv'], 'a part that has a slash of its own'],
  ['#/design/7/canvas/home#hero', 'design', ['7', 'canvas', 'home#hero'], 'a part of a screen'],
  ['#/chat/100%', 'chat', ['100%'], 'a link that was cut in the middle of a letter'],
] as const) {
  test(`a place: ${why}`, () => {
    const place = placeOf(hash)
    assert.deepEqual({ id: place.id, parts: partsOf(place.route) }, { id, parts })
  })
}

test('a place leads back to its parts, whatever they hold', () => {
  const parts = ['a/b', '50 % “off”', 'ü#?&']
  const { route } = placeOf(addressOf({ id: 'lab', route: routeOf(...parts) }))
  assert.deepEqual(partsOf(route), parts)
})

/*
 * Checks each method and path against three separate lookups: whether a phone may use the route,
 * what the request is called, and which press it stands for.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { askedOf, isPhoneRoute, pressOfRoute } from './phone-routes.ts'

// The answers can differ in one row. "/tessary/island?x=1" is refused because its route takes no
// query, yet it is still named, since askedOf cuts the query off first. A row without a fifth
// value expects no press.
for (const [method, path, open, asked, press] of [
  ['get', '/tessary/today?x=1', true, 'today'],
  ['GET', '/tessary/island', true, 'island'],
  ['GET', '/tessary/island?x=1', false, 'island'],
  ['GET', '/tessary', false, undefined],
  ['GET', '/tessary/threads/abc?x=1', true, 'thread'],
  ['POST', '/tessary/threads/abc/stop', true, 'stop'],
  ['POST', '/tessary/threads/a/b/say', false, undefined],
  ['POST', '/tessary/tasks/abc/stop', true, 'stop'],
  ['GET', '/tessary/files/a/b', false, 'file'],
  ['POST', '/tessary/needs/7/done', true, 'mark', 'mark'],
  ['POST', '/tessary/needs/7/done?x=1', false, 'mark', 'mark'],
  ['GET', '/tessary/needs/7/done', false, undefined],
  ['POST', '/tessary/asks/7/start', true, 'answer', 'start'],
  ['POST', '/tessary/invites/7/cancel', true, undefined],
  ['POST', '/tessary/pair/machine', false, undefined],
  ['DELETE', '/asks/7', false, undefined],
  ['GET', '/runs\n', false, undefined],
] as const) {
  test(`a phone asks ${method} ${JSON.stringify(path)}`, () => {
    assert.deepEqual(
      {
        open: isPhoneRoute(method, path),
        asked: askedOf(method, path),
        press: pressOfRoute(method, path)?.name,
      },
      { open, asked, press },
    )
  })
}

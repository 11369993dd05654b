import assert from 'node:assert/strict'
import { test } from 'node:test'
import { hashOfTab, tabsFrom, tabThing } from './address.ts'

for (const [address, thing, hash] of [
  ['tool:c++', { kind: 'tool', id: 'c++' }, '#/lab/tool:c%2B%2B'],
  ['file:documents/a.py', { kind: 'file', path: 'documents/a.py' }, '#/lab/file:documents%2Fa.py'],
  [
    'file:scratch/python/untitled.py',
    { kind: 'file', path: 'scratch/python/untitled.py' },
    '#/lab/file:scratch%2Fpython%2Funtitled.py',
  ],
  ['drizzle:shop/db', { kind: 'drizzle', place: 'shop/db' }, '#/lab/drizzle:shop%2Fdb'],
  ['automations/new', { kind: 'automation', id: 'new' }, '#/lab/automations/new'],
  ['rain/python', { kind: 'python', experiment: 'rain' }, '#/lab/rain/python'],
  ['rain', { kind: 'experiment', id: 'rain' }, '#/lab/rain'],
] as const) {
  test(`${address} names its ${thing.kind}`, () => {
    assert.deepEqual([tabThing(address), hashOfTab(address)], [thing, hash])
  })
}

for (const address of [
  ...['automations', 'cannot', 'automations/', 'tool:Python', 'tool:../rain', 'rain/bash', ''],
  ...['file:documents/../drawers/a', 'file:documents', 'file:/etc/hosts', 'file:scratch/a.py'],
  ...['file:documents/\ud800', 'drizzle:', 'drizzle:a//b'],
]) {
  test(`${JSON.stringify(address)} is no tab`, () => {
    assert.deepEqual([tabThing(address), hashOfTab(address)], [undefined, '#/lab'])
  })
}

test('a stored list has each good tab once, and a front that is one of them', () => {
  const list = ['rain', 7, 'tool:python', 'rain', 'cannot']
  assert.deepEqual(tabsFrom({ tabs: list, front: 'cannot' }), {
    tabs: ['rain', 'tool:python'],
    front: null,
  })
  assert.equal(tabsFrom({ tabs: list, front: 'rain' }).front, 'rain')
  for (const value of [null, 'rain', { tabs: 'rain' }]) assert.deepEqual(tabsFrom(value).tabs, [])
})

import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { ConnectorIdentity } from '#packages/engine'
import { MODEL_LOGOS } from '#packages/models'
import { catalogue } from './catalogue.ts'
import { SERVICE_LOGOS } from './logos.ts'
import { NOT_YET, WAYS } from './ways.ts'

test('each known service wears a mark, and can be connected or says why not', () => {
  const known = catalogue(Date.now)
  const ids = known.list().map(({ id }) => id)
  assert.deepEqual(ids.toSorted(), [...Object.keys(WAYS), ...Object.keys(NOT_YET)].toSorted())
  for (const { id, name } of known.list()) {
    assert.ok(SERVICE_LOGOS[id] ?? MODEL_LOGOS[id], id)
    if (id in WAYS) assert.ok(known.canCheck(id), id)
    else assert.match(known.notYetOf(id) ?? '', new RegExp(`^${name} can’t be connected yet. `))
  }
})

test('a connector’s folder takes the place of what was known', async () => {
  const known = catalogue(Date.now)
  const words = { id: 'aws', name: 'Amazon', logo: '<svg/>', prefixes: ['s3'] }
  const way = { id: 'token', label: 'A key', action: 'paste', stores: 'keychain' } as const
  assert.match(known.notYetOf('aws') ?? '', /limited key/)
  known.addWords(words as ConnectorIdentity, [])
  known.addWays('aws', [{ ...way, look: async () => ({ ok: true }) }])
  assert.deepEqual(known.defOf('aws'), { id: 'aws', name: 'Amazon', spaces: [] })
  assert.deepEqual(known.waysOf('aws'), [{ id: 'token', label: 'A key', action: 'paste' }])
  assert.equal(known.notYetOf('aws'), undefined)
  assert.equal(known.wayOf('aws', 'other'), undefined)

  known.addWords({ id: 'zulip', name: 'Zulip' } as ConnectorIdentity, [])
  assert.equal(known.notYetOf('zulip'), 'Zulip can’t be connected yet.')
  const names = known.list().map(({ name }) => name)
  assert.deepEqual(
    names.slice(0, 3),
    ['Amazon', 'Zulip', 'Microsoft'],
    'what does more comes first',
  )
  assert.ok(!names.includes('AWS'))
  assert.equal(catalogue(Date.now).nameOf('aws'), 'AWS', 'each engine has its own')
})

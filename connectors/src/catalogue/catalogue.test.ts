import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { ConnectorIdentity } from '#packages/engine'
import { MODEL_LOGOS } from '#packages/models'
import { catalogue } from './catalogue.ts'
import { SERVICE_LOGOS } from './logos.ts'
import { NOT_YET, WAYS } from './ways.ts'

test('each known service wears a mark, and can be connected or says why not', () => {
  const services = catalogue(Date.now)
  const ids = services.list().map(({ id }) => id)
  assert.deepEqual(ids.toSorted(), [...Object.keys(WAYS), ...Object.keys(NOT_YET)].toSorted())
  for (const { id, name } of services.list()) {
    assert.ok(SERVICE_LOGOS[id] ?? MODEL_LOGOS[id], id)
    if (id in WAYS) assert.ok(services.canCheck(id), id)
    else assert.match(services.notYetOf(id) ?? '', new RegExp(`^${name} can’t be connected yet. `))
  }
})

test('a connector’s folder takes the place of what was known', async () => {
  const services = catalogue(Date.now)
  const words = { id: 'aws', name: 'Amazon', logo: '<svg/>', prefixes: ['s3'] }
  const way = { id: 'token', label: 'A key', action: 'paste', stores: 'keychain' } as const
  assert.match(services.notYetOf('aws') ?? '', /limited key/)
  services.addWords(words as ConnectorIdentity, [])
  services.addWays('aws', [{ ...way, look: async () => ({ ok: true }) }])
  assert.deepEqual(services.defOf('aws'), { id: 'aws', name: 'Amazon', spaces: [] })
  assert.deepEqual(services.waysOf('aws'), [{ id: 'token', label: 'A key', action: 'paste' }])
  assert.equal(services.notYetOf('aws'), undefined)
  assert.equal(services.wayOf('aws', 'other'), undefined)

  services.addWords({ id: 'zulip', name: 'Zulip' } as ConnectorIdentity, [])
  assert.equal(services.notYetOf('zulip'), 'Zulip can’t be connected yet.')
  const names = services.list().map(({ name }) => name)
  assert.deepEqual(
    names.slice(0, 3),
    ['Amazon', 'Zulip', 'Microsoft'],
    'what does more comes first',
  )
  assert.ok(!names.includes('AWS'))
  assert.equal(catalogue(Date.now).nameOf('aws'), 'AWS', 'each engine has its own')
})

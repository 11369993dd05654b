import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { ConnectorKit } from '../types/kit.ts'
import { defineClient } from './client.ts'

test('a client asks for its kit at each call, from whoever bound it last', () => {
  const client = defineClient({
    key: 'connector.figma',
    make: (kit) => ({ account: () => kit().name }),
  })
  assert.throws(() => client.account(), /^Error: connector\.figma: the client isn't bound/)

  const kitNamed = (name: string) => ({ name }) as ConnectorKit
  client.bind(kitNamed('any'))
  assert.equal(client.account(), 'any')
  const accounts = ['first', 'second']
  client.bind(kitNamed('any'), () => kitNamed(accounts.shift() ?? 'none'))
  assert.deepEqual([client.account(), client.account()], ['first', 'second'])
})

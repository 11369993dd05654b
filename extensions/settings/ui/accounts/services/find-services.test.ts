import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { ServiceEntry } from '#connectors/src'
import { findServices } from './find-services.ts'

const service = (id: string, more: Partial<ServiceEntry> = {}) =>
  ({ id, name: id, line: 'mail', accounts: [], state: 'not_connected', ...more }) as ServiceEntry

const SERVICES = [
  service('Aside', { state: 'not_now' }),
  service('Mine', { accounts: [{ id: 'ada', who: 'Ada', since: 1 }] }),
  service('Failed', { unfinished: true }),
  service('Later', { notYet: 'Later can’t be connected yet.' }),
  service('Free', { also: ['Letters'] }),
]
const idsOf = (services: ServiceEntry[]) => services.map(({ id }) => id)

test('what was laid aside comes last, and what was begun isn’t offered again', () => {
  const { ready, later } = findServices(SERVICES, '')
  assert.deepEqual(
    { ready: idsOf(ready), later: idsOf(later) },
    { ready: ['Free', 'Aside'], later: ['Later'] },
  )
  assert.deepEqual(idsOf(findServices(SERVICES, 'mail letters').ready), ['Free'])
})

import assert from 'node:assert/strict'
import { once } from 'node:events'
import { test } from 'node:test'
import { postgresServer } from '../../../tests/fakes/postgres.ts'
import { sqlOnce } from './sql-once.ts'

test('one query has a connection of its own, and a limit', async (t) => {
  const { link, connections } = await postgresServer(t)
  assert.deepEqual(await sqlOnce(link, 'select 1'), [{ name: 'select 1' }])
  await assert.rejects(sqlOnce(link, 'select nope'), /column "nope" does not exist/)
  for (const { settings, socket } of connections) {
    assert.equal(settings[settings.indexOf('statement_timeout') + 1], '10000')
    if (!socket.closed) await once(socket, 'close')
  }
  assert.equal(connections.length, 2)
})

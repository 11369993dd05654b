import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { EngineEvent } from '#packages/contracts'
import { testHomes, testPhone } from '../test-homes.ts'

test('phones that are on hear once of a change and its thread, and never of the talk', async (t) => {
  const { relay, homes } = await testHomes(t, 'ada')
  const [{ n, e }] = homes
  const phone = await testPhone({ n }, relay)
  t.after(phone.close)
  await phone.next('hello')

  e.sessions.open('c1', { app: 'chat', kind: 'chat' })
  const run: EngineEvent = { kind: 'run', id: 'r1', app: 'chat', chat: 'c1' }
  for (const event of [run, { kind: 'talk' as const, talk: [] }, run]) {
    e.events.emit(event)
    e.events.flush()
  }
  const isRun = (event: EngineEvent) => event.kind === 'run'
  const { body } = await phone.next('event', ({ events }) => events.some(isRun))
  // That the phone came on is news, too.
  const told = body.events.filter(({ what }: { what?: string }) => what !== 'people')
  assert.deepEqual(told, [run, { kind: 'app', app: 'tessary', what: 'thread', id: 'c1' }])
})

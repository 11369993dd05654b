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
  // Other apps have news of their own while they start, and so has the phone’s coming on.
  const threadNews = body.events.filter(({ what = 'thread' }) => what === 'thread')
  assert.deepEqual(threadNews, [run, { kind: 'app', app: 'tessary', what: 'thread', id: 'c1' }])
})

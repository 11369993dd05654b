import assert from 'node:assert/strict'
import { test } from 'node:test'
import { testHomes, testPhone, until } from '../test-homes.ts'
import { ringPhones } from './ring-phones.ts'

test('phones are rung when none is on, once for an ask, and not again at once', async (t) => {
  const { relay, homes } = await testHomes(t, 'ada')
  const { n, e } = homes[0]
  const rang = [await ringPhones(n, 'Hello')]
  const phone = await testPhone(homes[0], relay)
  await until(() => n.presence.get(phone.device.id)?.on)
  rang.push(await ringPhones(n, 'Hello'))
  phone.close()
  await until(() => n.presence.get(phone.device.id)?.on === false)

  const raised = e.asks.add({ app: 'chat', title: 'Send it?', answers: [] })
  e.events.flush()
  await until(() => relay.rings.length > 0)
  rang.push((await e.hooks.doorbell?.('News')) ?? 'no phone')
  n.sw.now = () => Date.now() + 60_000
  e.events.emit({ kind: 'ask', id: raised.id, app: 'chat' })
  e.events.flush()
  rang.push((await e.hooks.doorbell?.('News')) ?? 'no phone')
  assert.deepEqual(
    { rang, lines: relay.rings.map(({ line }) => line) },
    { rang: ['no phone', 'a phone is on', 'too soon', 'rang'], lines: ['Send it?', 'News'] },
  )
})

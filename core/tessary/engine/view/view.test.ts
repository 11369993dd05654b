import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Caller } from '#packages/contracts'
import { change, listed, postLink } from '../list/change.ts'
import { testDevice } from '../test-home.ts'
import { emptyHome, testHomes, testPhone, until } from '../test-homes.ts'

const AGENT: Caller = { origin: 'app', app: 'chat' }

test('the agent reads who is there, but nothing that lets anyone in', async (t) => {
  const { relay, homes } = await testHomes(t, 'ada')
  const [ada] = homes
  await testPhone(ada, relay, 'Pixel')
  const mac = testDevice('mac')
  await change(ada.n, (head) => [...listed(head), mac], postLink(ada.n))
  await ada.ask('POST /tessary/pair/start')
  const { digits, secret = '' } = ada.n.pairing ?? {}
  await until(() => ada.n.presence.size > 0)

  const state = await ada.e.dispatch('tessary.read_state', {}, AGENT)
  const devices = await ada.e.dispatch('tessary.read_devices', {}, AGENT)

  assert.match(state.summary ?? '', /^@ada on .+; Pixel \(on\)$/)
  const text = JSON.stringify(state.data)
  assert.ok(secret && digits && !text.includes(secret) && !text.includes(digits))
  const { work } = devices.data as { work: { id: string; name: string }[] }
  assert.deepEqual(
    work.map(({ id, name }) => ({ id, named: name === 'Another computer' })),
    [
      { id: ada.me.id, named: false },
      { id: mac.id, named: true },
    ],
  )
})

test('a look at the view makes no device, and another server is dialled', async (t) => {
  const { relay, homes } = await testHomes(t, 'ada')
  const [ada] = homes
  const empty = await emptyHome(t, relay)
  assert.equal((await empty.ask('GET /tessary?look=1')).body.device, null)
  assert.ok((await empty.ask('GET /tessary')).body.device)

  await testPhone(ada, relay)
  await ada.ask('POST /tessary/settings', { origin: 'http://127.0.0.1:9/x' })
  await until(() => !relay.isOn(ada.me.id))
  await ada.ask('POST /tessary/settings', { origin: relay.origin })
  await until(() => relay.isOn(ada.me.id))
})

import assert from 'node:assert/strict'
import { type TestContext, test } from 'node:test'
import type { ConnectorIdentity } from '#packages/engine'
import { whatsappPhone } from '../../../tests/fakes/whatsapp-phone.ts'
import { testServices } from '../accounts/test-services.ts'
import type { AccountRow } from '../types.ts'

async function setUp(t: TestContext, rows: Partial<AccountRow>[] = []) {
  const phone = whatsappPhone()
  const { services, entry } = await testServices(t, { rows, whatsapp: phone.lib })
  services.catalogue.addWords({ id: 'whatsapp', name: 'WhatsApp' } as ConnectorIdentity, [])
  services.catalogue.addWays('whatsapp', [{ id: 'qr', label: 'Your phone', action: 'qr' }])
  await services.connect('whatsapp', {})
  const qrShown = new Promise<void>((resolve) => services.onChange(resolve))
  await phone.tells('connection.update', { qr: 'code' })
  await qrShown
  return { phone, services, entry }
}

const OLD = { connector: 'whatsapp', account: '+4900', via: 'session' } as const

test('WhatsApp shows a picture to scan, and is the phone that scanned it', async (t) => {
  const { phone, services, entry } = await setUp(t, [OLD])
  const waiting = await entry('whatsapp')
  assert.equal(waiting?.state, 'waiting')
  assert.match(waiting?.qr ?? '', /^data:image\/png;base64,/)

  await phone.tells('connection.update', { connection: 'open' })
  const { state, accounts = [] } = (await entry('whatsapp')) ?? {}
  assert.deepEqual(
    { state, accounts: accounts.map(({ id, who }) => ({ id, who })) },
    { state: 'connected', accounts: [{ id: '+4915', who: 'Ada (+4915)' }] },
  )

  const reason = { error: { output: { statusCode: 401 } } }
  await phone.tells('connection.update', { connection: 'close', lastDisconnect: reason })
  assert.equal(services.accounts('whatsapp')[0]?.failed, true)
})

for (const [rows, forgets] of [
  [[], true],
  [[OLD], false],
] as const) {
  test(`a pairing that is cancelled ${forgets ? 'forgets' : 'goes on with'} the session`, async (t) => {
    const { phone, services, entry } = await setUp(t, [...rows])
    await phone.tells('creds.update', {})
    await services.cancel('whatsapp')
    assert.equal((await entry('whatsapp'))?.state, forgets ? 'not_connected' : 'connected')
    await services.settled()
    assert.deepEqual(
      { paired: services.whatsapp.paired(), sockets: phone.sockets },
      { paired: !forgets, sockets: forgets ? 1 : 2 },
    )
  })
}

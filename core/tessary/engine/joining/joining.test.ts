import assert from 'node:assert/strict'
import { type TestContext, test } from 'node:test'
import { type ChainLink, nextLink, signLink } from '#packages/contracts/tessary-crypto.ts'
import { chainOf, deviceOf, macsOf, personOf } from '../device/records.ts'
import { writeSettings } from '../device/settings.ts'
import { removeFile } from '../own-file.ts'
import type { MachineJoin } from '../pairing/machines.ts'
import type { pairingView } from '../pairing/pairing-view.ts'
import { type TestDevice, testDevice, testList } from '../test-home.ts'
import { emptyHome, type HomeOnRelay, testHomes, testPhone, until } from '../test-homes.ts'
import type { Joining } from '../types/pairing.ts'
import type { joiningView } from './joining-view.ts'
import { readMachineJoin } from './machine-joining.ts'
import { poll } from './poll-joining.ts'

type Home = Pick<HomeOnRelay, 'n' | 'ask'>
type Fresh = Awaited<ReturnType<typeof emptyHome>>

async function adaAndNew(t: TestContext) {
  const { relay, homes } = await testHomes(t, 'ada')
  const fresh = await emptyHome(t, relay)
  fresh.n.sw.env = { ...process.env, TESSARY_DEVICE_FORM: 'desktop' }
  return { relay, ada: homes[0], fresh }
}

function pairingOf({ n }: Home) {
  return n.on.view().pairing as NonNullable<ReturnType<typeof pairingView>>
}

function joiningOf({ n }: Home) {
  return n.on.view().joining as NonNullable<ReturnType<typeof joiningView>>
}

async function acceptOffer(home: Home, pick?: string) {
  await until(() => home.n.pairing?.state === 'offered')
  return home.ask('POST /tessary/pair/accept', { pick })
}

test('a second computer joins by a link of the first, once its picture is picked', async (t) => {
  const { ada, fresh } = await adaAndNew(t)
  await ada.ask('POST /tessary/pair/computer')
  const { link } = pairingOf(ada)
  await fresh.ask('POST /tessary/join/paste', { handle: ' @Ada ', link })

  const unpicked = await acceptOffer(ada)
  const { offer } = pairingOf(ada)
  assert.deepEqual([unpicked.status, offer?.choices?.length], [403, 4])
  await acceptOffer(ada, offer?.id)
  await until(() => personOf(fresh.n))
  assert.deepEqual(
    {
      handle: personOf(fresh.n)?.handle,
      links: chainOf(fresh.n).length,
      there: macsOf(ada.n).map(({ id }) => id),
      here: macsOf(fresh.n).map(({ id, name }) => [id, name !== '']),
      state: joiningOf(fresh).state,
    },
    { handle: 'ada', links: 2, there: [offer?.id], here: [[ada.me.id, true]], state: 'joined' },
  )
})

test('a new computer’s link works over a restart of the one that it was pasted on', async (t) => {
  const { relay, ada, fresh } = await adaAndNew(t)
  const phone = await testPhone(ada, relay)
  await fresh.ask('POST /tessary/join/link', { handle: 'ada' })
  const { link = '' } = joiningOf(fresh)
  const secret = fresh.n.joining?.secret ?? ''
  await ada.ask('POST /tessary/pair/paste', { link })
  await until(() => ada.n.pairing?.state === 'offered')

  ada.stop()
  ada.n.pairing = undefined
  const savedPairing = JSON.stringify(ada.n.h.state.get('pairing', {}))
  assert.deepEqual([savedPairing.includes('offered'), savedPairing.includes(secret)], [true, false])
  await ada.start()
  await acceptOffer(ada)
  await until(() => personOf(fresh.n))

  for (const { id } of [ada.me, phone.device]) {
    const { status, body } = await fresh.ask(`POST /tessary/devices/${id}/remove`)
    assert.deepEqual([status, /is older on your list/.test(body.line ?? '')], [403, true])
  }
  const id = deviceOf(fresh.n)?.id
  assert.equal((await ada.ask(`POST /tessary/devices/${id}/remove`)).body.told, true)
})

for (const [how, find] of [
  ['its next start', async (home: Fresh) => void (await home.start())],
  [
    'another try to join',
    async (home: Fresh) => {
      removeFile(home.n, 'claims.json')
      await home.start()
      const { status } = await home.ask('POST /tessary/join/link', { handle: 'ada' })
      assert.equal(status, 200)
    },
  ],
] as const) {
  test(`a computer that is accepted while it is off learns of it by ${how}`, async (t) => {
    const { ada, fresh } = await adaAndNew(t)
    await ada.ask('POST /tessary/pair/computer')
    await fresh.ask('POST /tessary/join/paste', { handle: 'ada', link: pairingOf(ada).link })
    await until(() => ada.n.pairing?.state === 'offered')
    fresh.stop()
    fresh.n.joining = undefined
    await acceptOffer(ada, deviceOf(fresh.n)?.id)
    await find(fresh)
    await until(() => personOf(fresh.n)?.handle === 'ada')
  })
}

test('a link that is pasted twice at once joins once', async (t) => {
  const { ada, fresh } = await adaAndNew(t)
  await ada.ask('POST /tessary/pair/computer')
  const body = { handle: 'ada', link: pairingOf(ada).link }
  const presses = await Promise.all([1, 2].map(() => fresh.ask('POST /tessary/join/paste', body)))
  assert.deepEqual(
    presses.map(({ status }) => status),
    [200, 200],
  )
  await acceptOffer(ada, deviceOf(fresh.n)?.id)
  await until(() => personOf(fresh.n))
})

test('a new computer’s link that is pasted twice at once opens one pairing', async (t) => {
  const { ada, fresh } = await adaAndNew(t)
  await fresh.ask('POST /tessary/join/link', { handle: 'ada' })
  const { link = '' } = joiningOf(fresh)
  const presses = await Promise.all([1, 2].map(() => ada.ask('POST /tessary/pair/paste', { link })))
  assert.deepEqual(
    presses.map(({ status }) => status),
    [200, 200],
  )
})

test('a computer whose offer was answered to nobody joins all the same', async (t) => {
  const { relay, ada, fresh } = await adaAndNew(t)
  await ada.ask('POST /tessary/pair/computer')
  const { link } = pairingOf(ada)
  relay.loseAnswer('/pair/offer')
  await fresh.ask('POST /tessary/join/paste', { handle: 'ada', link })
  await until(() => ada.n.pairing?.state === 'offered')
  await acceptOffer(ada, deviceOf(fresh.n)?.id)
  await until(() => personOf(fresh.n))
})

test('a refused computer learns by whom, and its link is dead', async (t) => {
  const { ada, fresh } = await adaAndNew(t)
  await ada.ask('POST /tessary/pair/computer')
  const { link } = pairingOf(ada)
  await fresh.ask('POST /tessary/join/paste', { handle: 'ada', link })
  await until(() => ada.n.pairing?.state === 'offered')
  await ada.ask('POST /tessary/pair/refuse')
  await until(() => joiningOf(fresh).state === 'refused')
  assert.match(joiningOf(fresh).why ?? '', /said Not this one, or its pairing ended\.$/)

  const again = await fresh.ask('POST /tessary/join/paste', { handle: 'ada', link })
  assert.match(again.body.line ?? '', /^That link was ended/)
})

for (const [what, why, listFor] of [
  [
    'that isn’t the one it read',
    /doesn’t hold together/,
    (_, __, me) => {
      const stranger = testDevice('mac')
      return testList('ada', [stranger], [stranger, me])
    },
  ],
  ['without it', /isn’t on the list/, (links) => links],
  [
    'on which another computer put it',
    /didn’t sign it on/,
    (links, ada, me) => {
      const other = testDevice('mac')
      const withOther = signedOn(links, ada, other)
      return signedOn(withOther, other, me)
    },
  ],
] as [string, RegExp, (links: ChainLink[], ada: TestDevice, me: TestDevice) => ChainLink[]][]) {
  test(`a computer that is handed a list ${what} takes no handle`, async (t) => {
    const { relay, ada, fresh } = await adaAndNew(t)
    await ada.ask('POST /tessary/pair/computer')
    fresh.n.sw.poll = 60_000
    await fresh.ask('POST /tessary/join/paste', { handle: 'ada', link: pairingOf(ada).link })
    const { joining, secret } = fresh.n
    const links = relay.lists.get('ada') ?? []
    const chain = listFor(links, testDevice('mac', ada.n.secret), testDevice('mac', secret))
    const answer = { joined: true, person: 'ada', chain, macs: [] }
    relay.refuse(`/pair/${joining?.hash}`, 200, answer)
    await poll(fresh.n, joining as Joining)
    assert.match(joiningOf(fresh).why ?? '', why)
    assert.equal(personOf(fresh.n), undefined)
  })
}

function signedOn(links: ChainLink[], signer: TestDevice, added: TestDevice): ChainLink[] {
  const head = links.at(-1) as ChainLink
  const next = nextLink(head, { devices: [...head.devices, added], by: signer.id, at: 1 })
  return [...links, signLink(signer.secret, next)]
}

test('a machine joins by the text that it was started with, also when it starts again', async (t) => {
  const { ada, fresh } = await adaAndNew(t)
  const { body } = await ada.ask<MachineJoin>('POST /tessary/pair/machine')
  async function startWith(text: string) {
    fresh.stop()
    fresh.n.joining = undefined
    fresh.n.sw.env = { TESSARY_JOIN: text }
    process.env.TESSARY_JOIN = text
    await fresh.start()
    assert.deepEqual(
      { env: fresh.n.sw.env, TESSARY_JOIN: process.env.TESSARY_JOIN },
      { env: {}, TESSARY_JOIN: undefined },
    )
  }
  writeSettings(fresh.n, {})
  await startWith(body.join)
  const state = `/tessary/pair/machine/${body.hash}`
  await until(() => ada.n.pairing?.state === 'offered')
  await startWith(body.join)

  const { choices } = (await ada.ask(`GET ${state}`)).body as { choices?: string[] }
  const pick = deviceOf(fresh.n)?.id ?? ''
  assert.ok(choices?.includes(pick))
  const added = await ada.ask(`POST ${state}/accept`, { pick })
  assert.equal(added.body.state, 'joined')
  await until(() => personOf(fresh.n))
  assert.deepEqual(
    { machine: macsOf(ada.n)[0]?.machine, form: deviceOf(fresh.n)?.form },
    { machine: true, form: 'compute' },
  )
  // Whoever finds the text later gets nowhere.
  assert.equal(ada.n.pairing?.secret, undefined)
})

const SECRET = 'AAAAAAAAAAAAAAAAAAAAAA'
const MAC = 'a3588b469f30a33e77d9c263c3a83e69'
for (const [text, read] of [
  [`${SECRET}.a.b.${MAC}.https://relay.example:8443/`, ['a.b', 'https://relay.example:8443']],
  [`${SECRET}.ada.${MAC}.https://relay.example/path`, undefined],
  [`${SECRET}.Ada.${MAC}.https://relay.example`, undefined],
  [`${SECRET}.ada.${MAC}.ftp://relay.example`, undefined],
] as const) {
  test(`the join ${text.slice(SECRET.length)} ${read ? 'reads' : 'doesn’t read'}`, () => {
    const join = readMachineJoin(text)
    assert.deepEqual(join && [join.handle, join.origin], read)
  })
}

import assert from 'node:assert/strict'
import { test } from 'node:test'
import {
  type ChainDevice,
  type ChainKind,
  type ChainLink,
  endLink,
  extendsChain,
  firstLink,
  linkHash,
  nextLink,
  signLink,
  type UnsignedLink,
  verifyChain,
} from './chain.ts'
import { lastListed, liteRootOf, workDevicesOf } from './chain-heads.ts'
import { makeDeviceKey, publicOf } from './device-keys.ts'

const mac = makeDeviceKey()
const second = makeDeviceKey()
const third = makeDeviceKey()
const phone = makeDeviceKey()
const file = makeDeviceKey()
type Key = typeof mac

const as = (key: Key, kind: ChainKind) => ({ ...key.public, kind })
const first = signLink(mac.secret, firstLink({ handle: 'ada', device: mac.public, at: 1 }))

/** The list after `head`, signed by one device. */
function next(head: ChainLink, by: Key, ...devices: ReturnType<typeof as>[]): ChainLink {
  return signLink(by.secret, nextLink(head, { devices, by: by.public.id, at: 2 }))
}

/** A link as nobody makes it, but rightly signed. */
function forged(link: ChainLink, by: Key, change: object): ChainLink {
  return signLink(by.secret, { ...link, ...change } as UnsignedLink)
}

const phoneToo = next(first, mac, as(mac, 'mac'), as(phone, 'web'), as(file, 'recovery'))
const all = next(
  phoneToo,
  mac,
  ...[as(mac, 'mac'), as(phone, 'web'), as(file, 'recovery')],
  ...[as(second, 'mac'), as(third, 'mac')],
)
const chain = [first, phoneToo, all]
const ended = signLink(mac.secret, endLink(all, { by: mac.public.id, at: 3 }))
const ofPhone = signLink(phone.secret, endLink(all, { by: phone.public.id, at: 3 }))

test('a link has the hash that every other device computes', () => {
  const key = 'AAECAwQFBgcAAQIDBAUGBwABAgMEBQYHAAECAwQFBgc='
  const secret = { sign: key, seal: key }
  const device = publicOf(secret)
  const link = signLink(secret, firstLink({ handle: 'ada', device, at: 1700000000000 }))
  assert.equal(linkHash(link), '40a33151e9926aeb2de09b54a3e52dd2fc83e95164f3da447b179f1cb0aa98d6')
})

const withDevice = (link: ChainLink, place: number, change: Partial<ChainDevice>) => ({
  devices: link.devices.map((device, at) => (at === place ? { ...device, ...change } : device)),
})

for (const [name, links, why] of [
  ['grows', chain, 'holds'],
  ['ends', [...chain, ended], 'holds'],
  [
    'loses a device of the same age',
    [...chain, next(all, second, as(mac, 'mac'), as(phone, 'web'), as(file, 'recovery'))],
    'holds',
  ],
  [
    'loses its oldest to the recovery file',
    [...chain, next(all, file, as(file, 'recovery'))],
    'holds',
  ],
  [
    'loses an older device to a newer',
    [...chain, next(all, second, as(second, 'mac'))],
    '4: a device can’t remove an older one',
  ],
  ['is empty', [], '1: no links'],
  ['isn’t a list', { length: 1 }, '1: no links'],
  ['holds something else', [first, null], '2: not a link'],
  ['leaves a link out', [first, all], '2: not the next link (2)'],
  [
    'follows another link',
    [first, phoneToo, forged(all, mac, { prev: 'a'.repeat(64) })],
    '3: it doesn’t follow the link before it',
  ],
  ['changes hands', [first, forged(phoneToo, mac, { handle: 'eve' })], '2: another handle'],
  ['was changed after signing', [first, { ...phoneToo, at: 9 }], '2: the signature doesn’t hold'],
  [
    'has a signature in another spelling',
    [first, { ...phoneToo, sig: phoneToo.sig.replaceAll('=', '') }],
    '2: the signature doesn’t hold',
  ],
  [
    'is signed by a stranger',
    [first, next(first, second, as(second, 'mac'))],
    '2: signed by a device that wasn’t on the list',
  ],
  [
    'is signed by a phone',
    [...chain, next(all, phone, as(phone, 'web'))],
    '4: a browser never signs a link',
  ],
  ['is ended by a phone', [...chain, ofPhone], '4: a browser never signs a link'],
  [
    'goes on after its end',
    [...chain, ended, forged(ended, mac, { seq: 5 })],
    '5: nothing follows an ended link',
  ],
  [
    'ends with a device',
    [...chain, { ...ended, devices: all.devices }],
    '4: an ended link lists no device',
  ],
  [
    'lists a device twice',
    [forged(first, mac, { devices: [...first.devices, ...first.devices] })],
    '1: a device listed twice',
  ],
  [
    'lists another’s key',
    [forged(first, mac, withDevice(first, 0, { sealPub: phone.public.sealPub }))],
    '1: a device whose keys aren’t its id',
  ],
  [
    'lists a device of the future',
    [first, forged(phoneToo, mac, withDevice(phoneToo, 1, { since: 3 }))],
    '2: a device added at no link',
  ],
  [
    'backdates a device',
    [first, forged(phoneToo, mac, withDevice(phoneToo, 1, { since: 1 }))],
    '2: a device added is added at this link',
  ],
  [
    'makes a phone a computer',
    [first, phoneToo, forged(all, mac, withDevice(all, 1, { kind: 'mac' }))],
    '3: a device kept changed',
  ],
  ['says it isn’t lite', [{ ...first, lite: false }], '1: a lite mark that isn’t true'],
  [
    'turns lite',
    [first, forged(phoneToo, mac, { lite: true })],
    '2: only the first link says lite',
  ],
] as const) {
  test(`a chain that ${name}: ${why}`, () => {
    const checked = verifyChain(links)
    assert.equal(checked.ok ? 'holds' : `${checked.seq}: ${checked.why}`, why)
  })
}

const lite = signLink(
  phone.secret,
  firstLink({ handle: 'ada', device: phone.public, at: 1, lite: true }),
)
/** The link by which a phone lets a computer in. */
const joined = forged(next(lite, phone, as(phone, 'web'), as(mac, 'mac')), phone, {
  devices: [
    { ...as(phone, 'web'), since: 2 },
    { ...as(mac, 'mac'), since: 2 },
  ],
})

for (const [name, links, why] of [
  ['lets a computer in', [lite, joined], 'holds'],
  ['is left by its phone', [lite, joined, next(joined, mac, as(mac, 'mac'))], 'holds'],
  [
    'is signed by its phone again',
    [lite, joined, next(joined, phone, as(phone, 'web'))],
    '3: a browser never signs a link',
  ],
  [
    'keeps its phone the oldest',
    [lite, forged(joined, phone, withDevice(joined, 0, { since: 1 }))],
    '2: a lite link 2 makes the lite root’s since 2',
  ],
  [
    'drops its phone',
    [lite, next(lite, phone, as(mac, 'mac'))],
    '2: a lite link 2 keeps the lite root',
  ],
  [
    'lets another phone in',
    [lite, forged(joined, phone, withDevice(joined, 1, { kind: 'web' }))],
    '2: a lite link 2 adds one work device and nothing else',
  ],
  [
    'is begun by a computer',
    [forged(first, mac, { lite: true })],
    '1: a lite first link lists a web device',
  ],
] as const) {
  test(`a phone’s list that ${name}: ${why}`, () => {
    const checked = verifyChain(links)
    assert.equal(checked.ok ? 'holds' : `${checked.seq}: ${checked.why}`, why)
  })
}

test('a chain extends another only with the very same links', () => {
  const again = { ...first, sig: phoneToo.sig }
  assert.deepEqual(
    [extendsChain([first], chain), extendsChain(chain, [first]), extendsChain([again], chain)],
    [true, false, false],
  )
})

test('a list says who takes what is for the person’s computers', () => {
  const ids = (link: ChainLink) => workDevicesOf(link).map(({ id }) => id)
  assert.deepEqual(ids(all), [mac.public.id, second.public.id, third.public.id])
  assert.deepEqual(ids(lite), [phone.public.id])
  assert.deepEqual(ids(ended), [])
  assert.equal(liteRootOf([lite])?.id, phone.public.id)
  assert.equal(liteRootOf([lite, joined]), undefined)
  assert.equal(lastListed([...chain, ended]), all)
  assert.equal(lastListed([ended]), undefined)
})

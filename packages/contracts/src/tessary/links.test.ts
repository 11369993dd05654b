/*
 * Checks that links for pairing, invites and profiles read back to the values they were made from,
 * and that damaged or foreign ones are refused. It also covers handles that look alike and the
 * cleaning of typed text. The tables share one origin, secret and device id, so a case shows just
 * what differs.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { looksLike, readHandle } from './handles.ts'
import {
  computerLink,
  friendLink,
  joinLink,
  knockLineOf,
  macLink,
  profileLink,
  readFriendLink,
  readJoin,
  readPasted,
  readProfileLink,
} from './links.ts'

const origin = 'https://relay.example:8443'
const secret = 'abcdefghijklmnopqrstu-'
const mac = '0123456789abcdef0123456789abcdef'
const root = 'f'.repeat(32)
const invite = { origin, handle: 'river', secret, root }

for (const [link, pasted] of [
  [joinLink(origin, secret, mac), { kind: 'square' }],
  [macLink(origin, secret, mac), { kind: 'mac', origin, secret, mac }],
  [computerLink(origin, secret, mac), { kind: 'computer', origin, secret, mac }],
  [`${origin}/mac/#${secret}.${mac}`, { kind: 'mac', origin, secret, mac }],
  [` ${origin}/c#${secret}\n .%30${mac.slice(1)}`, { kind: 'computer', origin, secret, mac }],
  [friendLink(origin, 'river', secret, root), { kind: 'friend' }],
  [profileLink(origin, 'river', secret, root), { kind: 'friend' }],
  [friendLink(origin, 'river', secret, root).slice(8), { kind: 'none' }],
  [`${origin}/elsewhere#${secret}.${mac}`, { kind: 'none' }],
  [`ftp://relay.example/mac#${secret}.${mac}`, { kind: 'none' }],
  ['hello', { kind: 'none' }],
] as const) {
  test(`pasting ${JSON.stringify(link)}`, () => assert.deepEqual(readPasted(link), pasted))
}

test('a join fragment has a whole secret and a device id', () => {
  assert.deepEqual(readJoin(`#${secret}.${mac}`), { secret, mac })
  // A secret one character short, an id in capitals and a broken escape all give undefined; the
  // last must not throw.
  for (const fragment of [`${secret.slice(1)}.${mac}`, `${secret}.${mac.toUpperCase()}`, '#%']) {
    assert.equal(readJoin(fragment), undefined)
  }
})

/**
 * What follows "~" marks an invite to a group and carries its encoded name. An unreadable name
 * still leaves a group, `{}`, but one of 201 characters spoils the whole link.
 */
const fragment = `${secret}.${root}`
for (const [why, link, read] of [
  ['for one person', friendLink(origin, 'river', secret, root), invite],
  ['for a group', `${origin}/i/river#${fragment}~VHJpcA`, { ...invite, group: { name: 'Trip' } }],
  [
    'for a group without a name',
    friendLink(origin, 'river', secret, root, {}),
    { ...invite, group: {} },
  ],
  [
    'for a group whose name isn’t text',
    `${origin}/i/river#${fragment}~_w`,
    { ...invite, group: {} },
  ],
  ['for too long a name', `${origin}/i/river#${fragment}~${'a'.repeat(201)}`, undefined],
  ['without its scheme', `relay.example:8443/i/river//#${fragment}`, invite],
  ['of the older form', `${origin}/l#jay.home.${fragment}`, { ...invite, handle: 'jay.home' }],
  ['for no handle', `${origin}/i/River#${fragment}`, undefined],
  ['with a broken escape', `${origin}/i/river#${fragment}%`, undefined],
] as const) {
  test(`an invite link ${why}`, () => assert.deepEqual(readFriendLink(link), read))
}

// Bytes count as well as characters: 50 of these signs take 150 bytes, which is 200 characters in
// base64. A line break is dropped, not turned into a blank.
for (const [name, read] of [
  ['水'.repeat(64), '水'.repeat(50)],
  ['x'.repeat(70), 'x'.repeat(64)],
  ['one\ntwo   three ', 'onetwo three'],
] as const) {
  test(`the group ${JSON.stringify(name)} can be invited to`, () => {
    const link = friendLink(origin, 'river', secret, root, { name })
    assert.equal(readFriendLink(link)?.group?.name, read)
  })
}

test('a profile link reads back', () => {
  const link = profileLink(origin, 'jay.home', secret, root)
  assert.deepEqual(readProfileLink(link), { origin, handle: 'jay.home', token: secret, root })
  assert.equal(readProfileLink(friendLink(origin, 'river', secret, root)), undefined)
})

// "hill" and "h1ii" both shrink to "hl". "river" and "rivet" differ in one letter at equal length,
// which isn’t enough.
for (const [a, b, alike] of [
  ['pool', 'p00l', true],
  ['warm', 'warrn', true],
  ['hill', 'h1ii', true],
  ['river', 'rive', true],
  ['lake', 'lake_99', true],
  ['jay.home', 'jay', true],
  ['cat', 'dog', false],
  ['pool', 'pool', false],
  ['river', 'rivet', false],
] as const) {
  test(`${a} ${alike ? 'could be taken for' : 'isn’t taken for'} ${b}`, () => {
    // Both orders are tried because the checks for an extra letter and for a leading part each
    // work in one direction.
    assert.deepEqual([looksLike(a, b), looksLike(b, a)], [alike, alike])
  })
}

test('typed handles and lines are cleaned', () => {
  // One "@" is taken off, so a second makes the handle invalid.
  assert.deepEqual(['  @River ', '@@river', 'ri', '@self'].map(readHandle), [
    'river',
    undefined,
    undefined,
    undefined,
  ])
  // The last line is one character over 2 MiB.
  assert.deepEqual([' it’s \n me ', '   ', 7, 'x'.repeat(2 ** 21 + 1)].map(knockLineOf), [
    'it’s me',
    undefined,
    undefined,
    undefined,
  ])
})

import assert from 'node:assert/strict'
import { test } from 'node:test'
import {
  type BackupContents,
  keyFromBackup,
  makeBackupKey,
  openBackup,
  sealBackup,
} from './backup.ts'
import { readBackupHead } from './backup-head.ts'
import { backupFileName, isBackupFile } from './backup-names.ts'
import type { ChainKind } from './chain.ts'
import { makeDeviceKey } from './device-keys.ts'

const [writer, reader, stranger] = [makeDeviceKey(), makeDeviceKey(), makeDeviceKey()]
const key = makeBackupKey()
const contents: BackupContents = {
  v: 1,
  handle: 'ada',
  n: 3,
  at: 1700000000000,
  files: { 'friends.json': { friends: [] }, 'chats/self.json': { msgs: ['Grüße'] } },
}
const holds = { friends: 0, groups: 0, chats: 2 }
const chainDevice = (device: typeof reader, kind: ChainKind = 'mac') => ({
  ...device.public,
  kind,
  since: 1,
})
const readers = [chainDevice(writer), chainDevice(reader)]
const backup = sealBackup({ key, secret: writer.secret, readers, contents, holds })

test('each computer that a backup was sealed to gets the key out of it, and nobody else', () => {
  const head = readBackupHead(backup)
  assert.ok(head)
  const writers = [stranger.public.sealPub, writer.public.sealPub]
  const keyFor = ({ secret }: typeof reader) => keyFromBackup(head, secret, writers)
  assert.deepEqual([writer, reader, stranger].map(keyFor), [key, key, undefined])
  assert.equal(keyFromBackup(head, reader.secret, [stranger.public.sealPub]), undefined)
  assert.equal(keyFromBackup({ ...head, n: 4 }, reader.secret, writers), undefined)
  assert.deepEqual(openBackup(backup, key), contents)
})

const [first = '', second = ''] = backup.split('\n')
for (const [what, text, why] of [
  ['a changed count, which still reads', backup.replace('"chats":2', '"chats":3'), /tag|auth/i],
  ['a changed body', `${first}\n${second.replace(/.{9}$/, 'AAAAAAAA=')}\n`, /tag|auth/i],
  ['a body that was cut', `${first}\n${second.slice(0, 40)}`, /^a backup too short$/],
  ['no body', first, /^a backup too short$/],
  ['another file', '{"kind":"a list"}\n', /^not a backup$/],
] as const) {
  test(`a backup doesn’t open with ${what}`, () => {
    assert.throws(
      () => openBackup(text, key),
      (error: Error) => why.test(error.message),
    )
  })
}

test('a head with a field of a later version still opens', () => {
  assert.deepEqual(openBackup(backup.replace('{', '{"later":1,'), key), contents)
})

for (const [why, given] of [
  ['a backup’s key is sealed to work devices only', { readers: [chainDevice(reader, 'web')] }],
  ['a backup is sealed to at least one work device', { readers: [] }],
  ['a backup never holds device.json', { contents: { ...contents, files: { 'device.json': 1 } } }],
] as const) {
  test(`no backup is made: ${why}`, () => {
    const options = { key, secret: writer.secret, readers, contents, holds, ...given }
    assert.throws(() => sealBackup(options), { message: why })
  })
}

for (const [name, holdsIt] of [
  ['profile.json', true],
  ['chats/a.json', true],
  [`groups/${'a'.repeat(80)}.json`, true],
  [`groups/${'a'.repeat(81)}.json`, false],
  ['groups/.json', false],
  ['chats/../person.json', false],
  ['chats/self/a.json', false],
  ['person.json', false],
  ['__proto__', false],
] as const) {
  test(`a backup ${holdsIt ? 'may' : 'never may'} hold ${name}`, () => {
    assert.equal(isBackupFile(name), holdsIt)
  })
}

test('a backup is named after its home', () => {
  assert.equal(backupFileName(' Work: a/b\\c '), 'Work- a-b-c · The Tessary backup.tessarybackup')
  assert.equal(backupFileName(''), 'The Tessary backup.tessarybackup')
})

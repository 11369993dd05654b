import assert from 'node:assert/strict'
import {
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs'
import { homedir } from 'node:os'
import { basename, join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { platformWords } from '#packages/os'
import { idFor } from './home-id.ts'
import {
  checkPasscode,
  homeById,
  makeHome,
  nameHome,
  openedHome,
  readHomes,
  removeHome,
  setPasscode,
} from './homes.ts'
import { keychainServiceOf } from './keychain-service.ts'
import { scratchFolder } from './scratch-folder.ts'
import { Clock } from './seams.ts'
import type { HomeKeys } from './types.ts'

const NOT_HERE = `That home is not on this ${platformWords().computer}.`

/** The first home’s folder, not made yet, and keys kept in memory by service and account. */
function computer(t: TestContext) {
  const folder = scratchFolder(t)
  const base = join(folder, '.thetessary')
  const file = `${base}-homes.json`
  const secrets = new Map<string, string>()
  const keys: HomeKeys = {
    get: async (service, account) => secrets.get(`${service}/${account}`) ?? null,
    set: async (service, account, secret) => void secrets.set(`${service}/${account}`, secret),
    remove: async (service, account) => void secrets.delete(`${service}/${account}`),
    drop: async (service) => {
      for (const key of secrets.keys()) if (key.startsWith(`${service}/`)) secrets.delete(key)
    },
    serviceOf: (folder) => basename(folder),
  }
  const homesJson = () => JSON.parse(readFileSync(file, 'utf8'))
  return { folder, base, file, secrets, keys, homesJson }
}

const ids = (homes: { id: string }[]) => homes.map((home) => home.id)

test('a computer without homes gets the first one', async (t) => {
  const { base, keys, homesJson } = computer(t)
  Clock.use({ now: () => 1000 })
  t.after(() => Clock.use(null))
  const first = {
    id: 'default',
    name: null,
    picture: null,
    folder: base,
    created: 1000,
    opened: 1000,
    passcode: false,
  }
  assert.deepEqual(await readHomes(base, keys), [first])
  assert.deepEqual(homesJson(), { v: 1, homes: [first] })
})

test('a list without the first home gets it in front, and what is no home is left out', async (t) => {
  const { base, keys, file } = computer(t)
  const home = (id: string, folder: string) => ({ id, folder, name: id })
  const homes = [home('work', `${base}-work`), home('copy', base), null, { id: 'x', folder: 'x' }]
  writeFileSync(file, JSON.stringify({ homes }))
  assert.deepEqual(ids(await readHomes(base, keys)), ['default', 'work'])
})

for (const [name, text] of [
  ['cut short', '{"v":1,"homes":[{"id":"work"'],
  ['without a list', '{"v":1,"homes":{}}'],
] as const) {
  test(`a homes file ${name} is kept aside, and the first home stays locked`, async (t) => {
    const { folder, base, file, keys } = computer(t)
    await setPasscode(base, 'default', 'open sesame', keys)
    writeFileSync(file, text)

    const [home] = await readHomes(base, keys)
    assert.equal(home?.passcode, true)
    assert.equal(await checkPasscode(base, 'default', 'guess', keys), false)
    const aside = readdirSync(folder).find((name) => name.includes('.json.damaged-'))
    assert.equal(readFileSync(join(folder, aside ?? ''), 'utf8'), text)
  })
}

test('a lost first home gets its lock back when a keychain that was locked answers', async (t) => {
  const { base, file, keys } = computer(t)
  await setPasscode(base, 'default', 'open sesame', keys)
  rmSync(file)
  const locked = { ...keys, get: async () => Promise.reject(new Error('locked')) }
  await openedHome(base, 'default', locked)
  await nameHome(base, 'default', { name: 'Mine' }, locked)
  const [home] = await readHomes(base, keys)
  assert.deepEqual({ name: home?.name, passcode: home?.passcode }, { name: 'Mine', passcode: true })
  assert.equal(await checkPasscode(base, 'default', 'guess', keys), false)
})

test('homes that were copied to another user are found there', async (t) => {
  const { base, keys, homesJson } = computer(t)
  await readHomes(base, keys)
  const { folder } = await makeHome(base, { name: 'Work' }, keys)
  const { homes } = homesJson()
  const away = join(homedir(), 'somebody-else')
  const before = homes.map((home: { id: string }) => {
    const folder = join(away, home.id)
    return { ...home, folder, picture: join(folder, 'picture.png') }
  })
  const unplugged = { ...before[0], id: 'unplugged' }
  writeFileSync(`${base}-homes.json`, JSON.stringify({ v: 1, homes: [...before, unplugged] }))
  mkdirSync(base)

  const pictures = (homes: { picture: string | null }[]) => homes.map(({ picture }) => picture)
  const expected = [base, folder, unplugged.folder].map((home) => join(home, 'picture.png'))
  const moved = await readHomes(base, keys)
  assert.deepEqual(pictures(moved), expected)
  assert.deepEqual(homesJson().homes, moved)
})

test('a homes file that can’t be read is never written', async (t) => {
  const { base, file, keys } = computer(t)
  // A folder in its place can’t be read by anyone, not even by root.
  mkdirSync(file)
  assert.deepEqual(ids(await readHomes(base, keys)), ['default'])
  await assert.rejects(openedHome(base, 'default', keys), { code: 'EISDIR' })
  await assert.rejects(makeHome(base, { name: 'Work' }, keys), { code: 'EISDIR' })
  assert.equal(existsSync(`${base}-work`), false)
})

for (const [name, id, taken] of [
  ['Café Crème', 'cafe-creme', []],
  ['…!', 'home', []],
  ['Default', 'default-2', []],
  ['Homes', 'homes-2', []],
  ['Work', 'work-3', ['work', 'work-2']],
  ['a'.repeat(40), 'a'.repeat(32), []],
  [`${'a'.repeat(31)} b`, 'a'.repeat(31), []],
] as [string, string, string[]][]) {
  test(`the id of a home named ${name} is ${id}`, () => {
    assert.equal(
      idFor(name, (id) => taken.includes(id)),
      id,
    )
  })
}

test('a home is made, named, pictured and locked', async (t) => {
  const { folder, base, keys, secrets, homesJson } = computer(t)
  writeFileSync(join(folder, 'me.PNG'), 'png')
  writeFileSync(join(folder, 'me.jpg'), 'jpg')
  const picture = join(folder, 'me.jpg')
  const home = await makeHome(base, { name: '  My \n work ', passcode: '    ', picture }, keys)
  assert.deepEqual(
    { id: home.id, name: home.name, folder: home.folder, passcode: home.passcode },
    { id: 'my-work', name: 'My work', folder: `${base}-my-work`, passcode: true },
  )
  assert.equal(statSync(home.folder).mode & 0o77, 0, 'another user can look into it')
  assert.match([...secrets.values()].join(), /^scrypt:[0-9a-f]{32}:[0-9a-f]{64}$/)
  assert.equal(await checkPasscode(base, 'my-work', '    ', keys), true)
  assert.equal(await checkPasscode(base, 'my-work', '   ', keys), false)

  await nameHome(base, 'my-work', { picture: join(folder, 'me.PNG') }, keys)
  assert.deepEqual(readdirSync(home.folder).sort(), ['.metadata_never_index', 'picture.png'])
  const renamed = await nameHome(base, 'my-work', { name: 'x'.repeat(70), picture: null }, keys)
  assert.deepEqual(
    { name: renamed.name, picture: renamed.picture },
    { name: 'x'.repeat(64), picture: null },
  )
  assert.deepEqual(readdirSync(home.folder), ['.metadata_never_index'])
  assert.deepEqual(homesJson().homes[1], renamed)

  const open = await setPasscode(base, 'my-work', null, keys)
  assert.deepEqual({ passcode: open.passcode, size: secrets.size }, { passcode: false, size: 0 })
  assert.equal(await checkPasscode(base, 'my-work', 'any', keys), true)
})

test('a stop while a passcode is removed leaves a home that opens', async (t) => {
  const { base, keys } = computer(t)
  await setPasscode(base, 'default', 'open sesame', keys)
  const stopped = { ...keys, remove: async () => Promise.reject(new Error('stopped')) }
  await assert.rejects(setPasscode(base, 'default', null, stopped), /stopped/)
  assert.equal(await checkPasscode(base, 'default', '', keys), true)
})

test('without a whole line no code opens a locked home', async (t) => {
  const { base, keys, secrets } = computer(t)
  await setPasscode(base, 'default', 'open sesame', keys)
  const [key = ''] = secrets.keys()
  for (const line of ['', 'scrypt:00', 'scrypt:00:zz', 'plain:00:00']) {
    secrets.set(key, line)
    assert.equal(await checkPasscode(base, 'default', '', keys), false, line)
  }
})

test('a home that can’t be made leaves nothing behind', async (t) => {
  const { base, keys } = computer(t)
  const none = { ...keys, set: async () => Promise.reject(new Error('no keyring')) }
  await assert.rejects(makeHome(base, { name: 'Work', passcode: '1234' }, none), /no keyring/)
  assert.equal((await makeHome(base, { name: 'Work' }, none)).id, 'work')
})

test('a home made while the keys are asked for a lost first one stays', async (t) => {
  const { base, keys } = computer(t)
  const { promise, resolve } = Promise.withResolvers<null>()
  const slow = readHomes(base, { ...keys, get: () => promise })
  await makeHome(base, { name: 'Work' }, keys)
  resolve(null)
  assert.deepEqual(ids(await slow), ['default', 'work'])
  assert.deepEqual(ids(await readHomes(base, keys)), ['default', 'work'])
})

test('changes made at once all last', async (t) => {
  const { base, keys } = computer(t)
  await makeHome(base, { name: 'Work' }, keys)
  await Promise.all([
    nameHome(base, 'default', { name: 'Mine' }, keys),
    nameHome(base, 'work', { name: 'Ours' }, keys),
    makeHome(base, { name: 'Work' }, keys),
  ])
  const homes = await readHomes(base, keys)
  assert.deepEqual(
    homes.map(({ id, name }) => [id, name]),
    [
      ['default', 'Mine'],
      ['work', 'Ours'],
      ['work-2', 'Work'],
    ],
  )
})

test('a home leaves with its folder and its secrets, or stays whole', async (t) => {
  const { base, keys, secrets } = computer(t)
  const { folder } = await makeHome(base, { name: 'Work', passcode: '1234' }, keys)
  await makeHome(base, { name: 'Play', passcode: '1234' }, keys)
  const trash = async (folder: string) => rmSync(folder, { recursive: true })
  const full = async () => Promise.reject(new Error('the trash is full'))

  const stays = removeHome(base, 'work', { open: 'default', trash: full, keys })
  await assert.rejects(stays, /the trash is full/)
  assert.ok(await homeById(base, 'work', keys))
  const homes = await removeHome(base, 'work', { open: 'default', trash, keys })
  assert.deepEqual(ids(homes), ['default', 'play'])
  assert.deepEqual([existsSync(folder), secrets.size], [false, 1])
})

test('what can’t be done is refused, and changes nothing', async (t) => {
  const { folder, base, keys, file } = computer(t)
  await makeHome(base, { name: 'Work' }, keys)
  const before = readFileSync(file, 'utf8')
  writeFileSync(join(folder, 'me.svg'), '')
  const trash = async () => assert.fail('nothing goes to the trash')
  const remove = (id: string, open: string) => removeHome(base, id, { open, trash, keys })

  for (const [refused, message] of [
    [makeHome(base, { name: ' \n' }, keys), 'A home needs a name.'],
    [nameHome(base, 'work', { name: '' }, keys), 'A home needs a name.'],
    [nameHome(base, 'nope', { name: 'x' }, keys), NOT_HERE],
    [
      nameHome(base, 'work', { picture: join(folder, 'me.svg') }, keys),
      'A home’s picture is a PNG, JPEG, WebP, GIF or HEIC.',
    ],
    [
      nameHome(base, 'work', { picture: join(folder, 'gone.png') }, keys),
      'That picture is not on this Mac any more.',
    ],
    [setPasscode(base, 'work', '123', keys), 'A passcode is at least four characters.'],
    [setPasscode(base, 'work', '1'.repeat(65), keys), 'A passcode is at most 64 characters.'],
    [remove('default', 'work'), 'The first home can’t be removed. It can be renamed.'],
    [remove('work', 'work'), 'Switch to another home before removing this one.'],
    [remove('nope', 'default'), NOT_HERE],
  ] as const) {
    await assert.rejects(refused, { message })
  }
  assert.equal(readFileSync(file, 'utf8'), before)
})

for (const [folder, service] of [
  [join(homedir(), '.thetessary'), 'The Tessary'],
  [join(homedir(), '.thetessary-work'), 'The Tessary · work'],
  ['/tmp/x/.thetessary-work', 'The Tessary scratch 2e5b52e0'],
] as const) {
  test(`the secrets of ${basename(folder)} lie under ${service}`, () => {
    assert.equal(keychainServiceOf(folder), service)
  })
}

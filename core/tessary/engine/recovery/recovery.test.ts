import assert from 'node:assert/strict'
import {
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { chainOf, personOf } from '../device/records.ts'
import { change, listed, postLink } from '../list/change.ts'
import { testDevice } from '../test-home.ts'
import { emptyHome, type HomeOnRelay, testHomes } from '../test-homes.ts'

const SAVE = 'POST /tessary/recovery/save'
const OPEN = 'POST /tessary/recovery/open'
const REMOVE = 'POST /tessary/recovery/remove'
const FILE = 'The Tessary recovery file, @ada.json'
const phrase = 'a long walk home'

interface Answer {
  handle: string
  line: string
  fix: string
  detail: string
  saved: { path: string; v: number }
  recovery: object
  removed: object
}

function testFolder(t: TestContext) {
  const folder = mkdtempSync(join(tmpdir(), 'recovery-'))
  t.after(() => rmSync(folder, { recursive: true }))
  return folder
}

async function add(home: HomeOnRelay, ...devices: ReturnType<typeof testDevice>[]) {
  await change(home.n, (head) => [...listed(head), ...devices], postLink(home.n))
}

function kindsOf(home: Pick<HomeOnRelay, 'n'>) {
  return chainOf(home.n)
    .at(-1)
    ?.devices.map(({ kind }) => kind)
}

test('a recovery file signs a new computer in and takes the lost one off', async (t) => {
  const { relay, homes } = await testHomes(t, 'ada')
  const [ada] = homes
  const place = testFolder(t)
  const { body } = await ada.ask<Answer>(SAVE, { phrase, place })
  const path = join(place, FILE)
  assert.deepEqual(body.saved, { path, v: 2 })
  assert.deepEqual({ ...body.recovery, saved: true }, { on: true, v: 2, saved: true })
  assert.equal(statSync(path).mode & 0o777, 0o600)

  const next = await emptyHome(t, relay)
  const wrong = await next.ask<Answer>(OPEN, { path, phrase: 'another one' })
  assert.deepEqual(
    { status: wrong.status, line: wrong.body.line, handle: personOf(next.n) },
    { status: 403, line: 'That phrase doesn’t open this recovery file.', handle: undefined },
  )

  // Its answer is lost: the relay has the new list all the same.
  relay.loseAnswer('/people/ada/chain')
  const opened = await next.ask<Answer>(OPEN, { path, phrase, remove: [ada.me.id] })
  assert.deepEqual(
    { status: opened.status, handle: opened.body.handle, kinds: kindsOf(next) },
    { status: 200, handle: 'ada', kinds: ['recovery', 'mac'] },
  )

  assert.equal(await ada.n.on.checkRemoved(), true)
  const { body: old } = await ada.ask<Answer>('GET /tessary')
  assert.deepEqual(old.removed, { by: 'your recovery file', v: 3 })
})

test('an earlier file that is older than this computer is counted, and takes itself off', async (t) => {
  const { relay, homes } = await testHomes(t, 'ada')
  const [ada] = homes
  const place = testFolder(t)
  await ada.ask<Answer>(SAVE, { phrase, place })
  const path = join(place, 'old.json')
  renameSync(join(place, FILE), path)
  const next = await emptyHome(t, relay)
  await next.ask<Answer>(OPEN, { path, phrase })
  const { body } = await next.ask<Answer>(SAVE, { phrase, place })
  assert.partialDeepStrictEqual(body.recovery, { on: true, older: 1 })

  const newest = await next.ask<Answer>(REMOVE, { path: join(place, FILE), phrase, own: true })
  assert.deepEqual([newest.status, newest.body.fix], [400, 'Pick the earlier one.'])
  const removed = await next.ask<Answer>(REMOVE, { path, phrase, own: true })
  assert.deepEqual(
    { status: removed.status, kinds: kindsOf(next) },
    { status: 200, kinds: ['mac', 'mac', 'recovery'] },
  )
  assert.equal('older' in removed.body.recovery, false)
})

test('the new file replaces the old one only once the list has its key', async (t) => {
  const { relay, homes } = await testHomes(t, 'ada')
  const [ada] = homes
  const place = testFolder(t)
  const save = () => ada.ask<Answer>(SAVE, { phrase, place })
  const read = () => readFileSync(join(place, FILE), 'utf8')
  await save()
  const first = read()

  relay.down()
  const away = await save()
  assert.deepEqual(
    { status: away.status, detail: away.body.detail, files: readdirSync(place), text: read() },
    { status: 503, detail: 'The Tessary’s server didn’t take it.', files: [FILE], text: first },
  )
  relay.up()

  relay.refuse('/people/ada/chain', 400, { error: 'no' })
  assert.equal((await save()).status, 503)
  assert.deepEqual({ files: readdirSync(place), text: read() }, { files: [FILE], text: first })

  relay.loseAnswer('/people/ada/chain')
  const lost = await save()
  assert.deepEqual(
    { status: lost.status, saved: lost.body.saved, kinds: kindsOf(ada) },
    { status: 200, saved: { path: join(place, FILE), v: 3 }, kinds: ['mac', 'recovery'] },
  )
  assert.notEqual(read(), first)
  const opened = await ada.ask<Answer>(REMOVE, { path: join(place, FILE), phrase, id: 'nobody' })
  assert.equal(opened.body.line, 'That device isn’t on your list.')
})

test('while nobody knows which file counts, both stay', async (t) => {
  const { relay, homes } = await testHomes(t, 'ada')
  const [ada] = homes
  const place = testFolder(t)
  await ada.ask<Answer>(SAVE, { phrase, place })

  const { fetch } = ada.n.sw
  ada.n.sw.fetch = async (address, init) => {
    if (init?.method === 'POST') relay.down()
    return fetch(address, init)
  }
  const { status, body } = await ada.ask<Answer>(SAVE, { phrase, place })
  const newFile = 'The Tessary recovery file, @ada (new).json'
  assert.deepEqual(
    { status, files: readdirSync(place).sort() },
    { status: 503, files: [newFile, FILE] },
  )
  assert.match(body.fix, /\(new\)\.json/)
})

test('an earlier file that can’t be replaced leaves the new one beside it', async (t) => {
  const { homes } = await testHomes(t, 'ada')
  const [ada] = homes
  const place = testFolder(t)
  mkdirSync(join(place, FILE))
  const { body } = await ada.ask<Answer>(SAVE, { phrase, place })
  assert.equal(body.saved.path, join(place, 'The Tessary recovery file, @ada (new).json'))
  const { status } = await ada.ask<Answer>(REMOVE, { path: body.saved.path, phrase, id: ada.me.id })
  assert.equal(status, 200)
})

test('a file takes off what this computer can’t, but only while its key is listed', async (t) => {
  const { homes } = await testHomes(t, 'ada')
  const [ada] = homes
  const place = testFolder(t)
  const phone = testDevice('web')
  await add(ada, phone)
  await ada.ask<Answer>(SAVE, { phrase, place })
  const path = join(place, 'old.json')
  renameSync(join(place, FILE), path)

  assert.equal((await ada.ask<Answer>(REMOVE, { path, phrase, id: phone.id })).status, 200)
  assert.deepEqual(kindsOf(ada), ['mac', 'recovery'])

  await ada.ask<Answer>(SAVE, { phrase, place })
  assert.deepEqual(kindsOf(ada), ['mac', 'recovery'])
  const replaced = await ada.ask<Answer>(REMOVE, { path, phrase, id: ada.me.id })
  assert.match(replaced.body.line, /a newer one took its place/)
})

import assert from 'node:assert/strict'
import { basename } from 'node:path'
import { type TestContext, test } from 'node:test'
import { Hono } from 'hono'
import { ANSWER_BYTES, ATTACH_BYTES, LINK_BYTES } from '#packages/contracts'
import { type Door, ownCaller } from '#packages/engine'
import { testHome } from '../test-home.ts'
import { testHomes, testPhone } from '../test-homes.ts'
import { takeAttachments } from './attachments.ts'
import { fileAt, threadFile } from './files.ts'
import { upload } from './uploads.ts'

async function withPhone(t: TestContext) {
  const { relay, homes } = await testHomes(t, 'ada')
  const [ada] = homes
  const phone = await testPhone(ada, relay, 'Pixel')
  t.after(phone.close)
  await phone.next('hello')
  return { ...ada, relay, phone }
}

test('a phone reaches the routes for phones alone, as itself', async (t) => {
  const { phone } = await withPhone(t)
  const { status, body } = await phone.ask('GET /tessary/island')
  const marked = body.devices.filter(({ here }: { here?: true }) => here)
  assert.deepEqual(
    { status, here: marked.map(({ id }: { id: string }) => id) },
    { status: 200, here: [phone.device.id] },
  )
  for (const route of [
    'GET /tessary',
    'POST /tessary/pair/machine',
    'GET /tessary/island?x=1',
    'GET /tessary/island#x',
    'GET /tessary/x/../island',
    'GET //elsewhere.example/tessary/island',
    'GET http://elsewhere.example/tessary/island',
  ]) {
    const answer = await phone.ask(route)
    assert.deepEqual(
      { route, status: answer.status, body: answer.body },
      { route, status: 404, body: { error: 'no such route' } },
    )
  }
})

test('what goes back fits the link, and a press on Start says nothing of its own', async (t) => {
  const { n, phone } = await withPhone(t)
  const door = new Hono()
  door.get('/runs', (c) => c.json('x'.repeat(Number(c.req.query('size')) - 2)))
  door.post('/tessary/asks/:id/start', async (c) =>
    c.json({ by: ownCaller(c)?.device, sent: await c.req.json() }),
  )
  n.app = door as unknown as Door
  const sizes = [ANSWER_BYTES, ANSWER_BYTES + 1].map((size) => phone.ask(`GET /runs?size=${size}`))
  const [fits, over] = await Promise.all(sizes)
  assert.deepEqual([fits?.status, fits?.body.length, over?.status], [200, ANSWER_BYTES - 2, 413])

  const { body } = await phone.ask('POST /tessary/asks/a1/start', { cost: 0 })
  assert.deepEqual(body, { by: { id: phone.device.id, name: 'Pixel' }, sent: {} })

  n.app = { request: () => Promise.reject(new Error('broken')) } as unknown as Door
  assert.equal((await phone.ask('GET /runs')).status, 500)
})

test('a phone’s press is noted before it is done, so that no crash does it twice', async (t) => {
  const { n, phone } = await withPhone(t)
  const lastNumber = () => n.h.state.get<Record<string, number>>('lastN', {})[phone.device.id] ?? 0
  const door = new Hono()
  door.post('/tessary/asks/:id/start', (c) => c.json(lastNumber()))
  n.app = door as unknown as Door
  const first = await phone.ask('POST /tessary/asks/a1/start')
  const second = await phone.ask('POST /tessary/asks/a1/start')
  assert.ok(first.body > 0 && second.body > first.body, `${first.body}, then ${second.body}`)
})

const part = (size: number) => Buffer.alloc(size, 'a').toString('base64')

test('an upload comes in parts and is attached once it is whole', async (t) => {
  const { n } = await testHome(t)
  const begun = upload(n, { name: '../a photo?.jpg', size: ATTACH_BYTES, data: part(LINK_BYTES) })
  const attached = [{ upload: begun.upload }, { name: 'note.txt', data: 'aGVs\nbG8=' }]
  await assert.rejects(takeAttachments(n, attached), /isn’t all here yet/)

  const done = upload(n, { upload: begun.upload, data: part(LINK_BYTES) })
  assert.deepEqual({ got: done.got, done: done.done }, { got: ATTACH_BYTES, done: true })
  const paths = await takeAttachments(n, attached)
  assert.deepEqual(
    paths.map((path) => basename(path)),
    ['-a photo-.jpg', 'note.txt'],
  )
  await assert.rejects(takeAttachments(n, attached), /isn’t on the Mac any more/)

  n.e.sessions.add({
    kind: 'user',
    session: 's1',
    images: [paths[0] ?? ''],
    files: [paths[1] ?? ''],
  })
  const [entry] = n.e.sessions.of('s1')
  const { name, size, data } = await threadFile(n, `${entry?.id}.1`)
  assert.deepEqual({ name, size, data }, { name: 'note.txt', size: 5, data: 'aGVsbG8=' })
  await assert.rejects(threadFile(n, `${entry?.id}.0`), { status: 413 })
  await assert.rejects(threadFile(n, `${entry?.id}.2`), { status: 404 })
  await assert.rejects(fileAt('x', '/nowhere/at-all'), { status: 404 })
})

test('the parts of a phone’s upload are told with their numbers, and one answer', async (t) => {
  const { n, phone } = await withPhone(t)
  const told: object[] = []
  n.on.tell = ({ from, to, ...entry }) => void told.push(entry)
  const { body } = await phone.ask('POST /tessary/uploads', { size: 5, data: 'aGVs' })
  await phone.ask('POST /tessary/uploads', { upload: body.upload, data: 'bG8=' })
  assert.deepEqual(told, [
    { kind: 'upload-part', part: 1, of: 2 },
    { kind: 'upload-done', part: 2, of: 2 },
    { kind: 'response' },
  ])
})

test('an upload that was given up is forgotten', async (t) => {
  const { n } = await testHome(t)
  const begun = Array.from({ length: 33 }, () => upload(n, { size: 9, data: 'aGVs' }).upload)
  assert.throws(() => upload(n, { upload: begun[0], data: 'aGVs' }), { status: 404 })
  const id = begun[1]
  upload(n, { upload: id, data: 'aGVs' })
  const { now } = n.sw
  n.sw.now = () => now() + 11 * 60_000
  assert.throws(() => upload(n, { upload: id, data: 'aGVs' }), { status: 404 })
})

for (const [what, status, sent] of [
  ['one byte too many announced', 413, { size: ATTACH_BYTES + 1, data: '' }],
  ['a part that is too big', 413, { size: ATTACH_BYTES, data: part(LINK_BYTES + 1) }],
  ['more than it said', 400, { size: 2, data: 'aGVs' }],
  ['no size', 400, { data: 'aGVs' }],
  ['no base64', 400, { size: 9, data: 'abcde' }],
  ['other characters', 400, { size: 9, data: 'ab-_' }],
  ['an upload that isn’t here', 404, { upload: '__proto__', data: 'aGVs' }],
] as const) {
  test(`an upload is refused: ${what}`, async (t) => {
    const { n } = await testHome(t)
    assert.throws(() => upload(n, sent), { status })
  })
}

test('six attachments of 4 MB are taken, a seventh is not', async (t) => {
  const { n } = await testHome(t)
  const six = Array.from({ length: 6 }, () => ({ name: 'a', data: part(ATTACH_BYTES) }))
  assert.equal((await takeAttachments(n, six)).length, 6)
  const seven = takeAttachments(n, [...six, 0])
  await assert.rejects(seven, { line: 'Six photos or files at most in one turn.', status: 400 })
})

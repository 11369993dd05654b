import assert from 'node:assert/strict'
import { test } from 'node:test'
import { setImmediate } from 'node:timers/promises'
import sharp from 'sharp'
import { memoryFiles } from '#packages/store'
import type { BackfillSender, PeopleOptions, Sender } from '../types/people.ts'
import { people } from './people.ts'

const DAY = 24 * 60 * 60 * 1000
const ada = { service: 'slack', account: 'T1', id: 'U1', name: 'Ada', pic: 'https://a.test/ada' }

/** Left red, right blue, and to be turned so that red comes on top. */
const turned = await sharp({
  create: { width: 200, height: 200, channels: 3, background: 'blue' },
})
  .composite([
    {
      input: { create: { width: 100, height: 200, channels: 3, background: 'red' } },
      left: 0,
      top: 0,
    },
  ])
  .withMetadata({ orientation: 6 })
  .png()
  .toBuffer()
const clear = await sharp({
  create: { width: 300, height: 100, channels: 4, background: { r: 255, g: 0, b: 0, alpha: 0 } },
})
  .webp()
  .toBuffer()

const picture = (bytes: BodyInit | null = turned, type = 'Image/PNG; a=b', status = 200) =>
  new Response(bytes, { status, headers: { 'content-type': type } })

/** A registry over a service that answers every address with `answer`. */
function registry(options: Partial<PeopleOptions> & { answer?(url: string): unknown } = {}) {
  const { answer = () => picture(), files = memoryFiles('/people'), ...rest } = options
  const asked: string[] = []
  const logged: unknown[] = []
  const clock = { now: DAY }
  const counts = { changed: 0 }
  const registry = people({
    files,
    fetch: async (url) => {
      asked.push(String(url))
      return (await answer(String(url))) as Response
    },
    now: () => clock.now,
    connected: () => true,
    log: (...line) => logged.push(line),
    changed: () => void counts.changed++,
    ...rest,
  })
  return { people: registry, files, asked, logged, clock, counts }
}

async function colourAt(jpeg: Uint8Array | undefined, x: number, y: number) {
  const { data, info } = await sharp(jpeg).raw().toBuffer({ resolveWithObject: true })
  const at = (y * info.width + x) * info.channels
  return { across: [info.width, info.height], colour: [...data.subarray(at, at + 3)] }
}

const near = (colour: number[], wanted: number[]) =>
  assert.ok(
    colour.every((part, i) => Math.abs(part - (wanted[i] ?? 0)) < 12),
    `${colour} isn’t ${wanted}`,
  )

test('a sender gets a square picture, upright and on dark ground, once a day', async () => {
  const { people, files, asked, clock, counts } = registry({
    answer: (url) => (url.endsWith('ada') ? picture() : picture(clear, 'image/webp')),
  })
  const bob = { ...ada, id: 'U2', name: 'Bob', pic: 'https://a.test/bob' }
  people.seen(ada)
  people.seen(bob)
  people.seen(ada)
  assert.equal(people.picture('slack', 'T1', 'U1'), undefined)
  await people.settle()
  people.seen(ada)
  await people.settle()
  assert.deepEqual(asked, [ada.pic, bob.pic])
  assert.equal(counts.changed, 1)

  const key = 'slack:T1:U1'
  const first = people.picture('slack', 'T1', ' U1 ')
  assert.equal(first, `/people/picture/slack%3AT1%3AU1?v=${DAY.toString(36)}`)
  const top = await colourAt(await people.file(key, 73), 72, 20)
  assert.deepEqual(top.across, [144, 144])
  near(top.colour, [255, 0, 0])
  near((await colourAt(await people.file(key), 36, 60)).colour, [0, 0, 255])
  const ground = await colourAt(await people.file('slack:T1:U2', 72), 36, 36)
  assert.deepEqual(ground.across, [72, 72])
  near(ground.colour, [0x1b, 0x1f, 0x24])

  // A day later, in the next engine.
  clock.now += DAY
  const again = registry({ files, answer: () => picture(null, 'image/png', 404) })
  again.clock.now = clock.now
  assert.deepEqual(again.people.list(), people.list())
  again.people.seen(ada)
  await again.people.settle()
  assert.equal(again.people.picture('slack', 'T1', 'U1'), undefined)
  assert.equal(await again.people.file(key), undefined)
  assert.deepEqual(files.walk(), ['people.json', 'slack/T1/U2-144.jpg', 'slack/T1/U2-72.jpg'])
})

const endless = () => {
  let pieces = 0
  return new ReadableStream({
    pull(stream) {
      assert.ok(++pieces < 10, 'it reads on')
      stream.enqueue(new Uint8Array(1_000_000))
    },
  })
}
const huge = await sharp({
  create: { width: 10_000, height: 5001, channels: 3, background: '#000' },
})
  .png()
  .toBuffer()
for (const [what, answer, why] of [
  ['no image', () => picture('<html>', 'text/html')],
  ['nothing', () => picture('')],
  ['more than 5,000,000 bytes', () => picture(endless())],
  ['a damaged image', () => picture(turned.subarray(0, 200)), /./],
  ['more than 50 million pixels', () => picture(huge), /pixel limit/],
  ['a failure', () => Promise.reject(new Error('no way there')), /^no way there$/],
] as const) {
  test(`an answer of ${what} means no picture`, async () => {
    const { people, logged } = registry({ answer })
    people.seen(ada)
    await people.settle()
    const { has, tried } = people.get('slack:T1:U1') ?? {}
    assert.deepEqual({ has, tried }, { has: undefined, tried: DAY })
    const [[line, detail] = []] = logged as string[][]
    assert.equal(line, why && 'people: no picture for slack:U1')
    assert.match(detail ?? '', why ?? /^$/)
  })
}

const seenBefore = { ...ada, handle: 'ada', email: ' Ada@A.test ' }
for (const [why, sender, changes] of [
  ['what isn’t given stays', { name: '', pic: undefined }, {}],
  ['an insecure picture address is none', { pic: 'http://b.test' }, {}],
  ['what is given counts', { name: 'A.', pic: 'HTTPS://b' }, { name: 'A.', link: 'HTTPS://b' }],
  ['blanks are no id', { id: ' ', name: 'Nobody' }, {}],
] as const) {
  test(`seen again: ${why}`, () => {
    const { people } = registry({ flow: true })
    people.seen(seenBefore)
    people.seen({ ...ada, ...sender } as Sender)
    const person = {
      key: 'slack:T1:U1',
      service: 'slack',
      account: 'T1',
      id: 'U1',
      seen: DAY,
      connector: 'slack',
      name: 'Ada',
      handle: 'ada',
      email: 'ada@a.test',
      link: ada.pic,
    }
    assert.deepEqual(people.list(), [{ ...person, ...changes }])
  })
}

test('an address alone serves where avatars are looked up by it, if still connected', async () => {
  const { people, asked, files } = registry({ connected: (_, account) => account !== 'gone' })
  const email = 'MyEmailAddress@example.com '
  people.seen({ service: 'sentry', account: '..', id: '../x', name: '', email })
  people.seen({ service: 'slack', id: 'U1', name: '', email })
  people.seen({ ...ada, account: 'gone' })
  await people.settle()
  assert.deepEqual(asked, [
    'https://www.gravatar.com/avatar/0bc83cb571cd1c50ba6f3e8a78ef1346?s=144&d=404',
  ])
  // Ids that look like a path lead nowhere.
  assert.deepEqual(files.walk('sentry'), ['sentry/_/.._x-144.jpg', 'sentry/_/.._x-72.jpg'])
  assert.equal(people.get('slack:gone:U1')?.tried, undefined)
})

test('a picker finds a face by id, handle or address, the first seen before others', async () => {
  const { people } = registry()
  const senders: Partial<Sender>[] = [
    { id: 'none', handle: 'eve', pic: undefined },
    { id: 'Bob@b.test' },
    { id: 'U1', handle: 'Ada' },
    { id: 'U2', handle: '@eve', email: 'ada@a.test', account: 'T2' },
    { id: 'U3', handle: 'ada', email: 'bob@b.test' },
  ]
  for (const sender of senders) people.seen({ ...ada, ...sender })
  await people.settle()
  for (const [who, id] of [
    [{ id: 'U3' }, 'U3'],
    [{ handle: '@ADA' }, 'U1'],
    [{ handle: 'eve' }, 'U2'],
    [{ email: ' BOB@b.test' }, 'Bob@b.test'],
    [{ id: 'U3', email: 'ada@a.test' }, 'U2'],
    [{ id: 'none' }, undefined],
    [{ handle: '@', email: '' }, undefined],
  ] as const) {
    const address = people.pictureFor('slack', who)
    const [, key] = /picture\/(.*)\?/.exec(address ?? '') ?? []
    assert.equal(key && decodeURIComponent(key).split(':')[2], id, JSON.stringify(who))
  }
  assert.equal(people.pictureFor('gmail', { id: 'U1' }), undefined)
})

test('a backfill asks only about those whom the messages don’t tell enough of', async () => {
  const { people, logged } = registry()
  const asked: string[] = []
  people.seen({ ...ada, pic: undefined })
  const backfill = {
    service: 'slack',
    account: 'T1',
    senders: async (): Promise<BackfillSender[]> => [
      { id: 'U1', name: 'Ada again' },
      { id: 'U2', name: 'Bob' },
      { id: 'U3', name: 'Eve', pic: 'https://a.test/eve' },
      { id: 'U2', name: 'Bob' },
      { id: 'U4', name: 'Joe' },
      { id: 'U5', name: 'Kim' },
      { id: 'U6', name: 'Lou' },
    ],
    async ask(id: string) {
      asked.push(id)
      if (id === 'U5') throw new Error('too many questions')
      return id === 'U2' ? { name: 'Robert', handle: 'bob' } : null
    },
    owner: async () => ({ id: 'U9', name: 'Me' }),
  }
  const running = people.backfill(backfill)
  assert.equal(people.backfill(backfill), running)
  await running
  assert.deepEqual(asked, ['U2', 'U4', 'U5'])
  assert.deepEqual(
    people.list().map(({ name, handle, owner }) => [name, handle ?? owner]),
    [
      ['Ada', undefined],
      ['Me', true],
      ['Eve', undefined],
      ['Robert', 'bob'],
      ['Joe', undefined],
    ],
  )
  const line = 'people: slack (T1) didn’t say who U5 is; the rest wait for the next start'
  assert.deepEqual(logged, [[line, 'too many questions']])

  await people.backfill({ ...backfill, ask: async () => undefined })
  assert.equal(people.list().length, 5)
  await people.settle()
})

test('after a stop nothing is written, not even a picture on its way', async () => {
  const answer = Promise.withResolvers<Response>()
  const { people, files, asked, logged } = registry({ answer: () => answer.promise })
  people.seen(ada)
  while (asked.length === 0) await setImmediate()
  const settled = people.settle()
  people.stop()
  assert.deepEqual(files.walk(), ['people.json'])
  const savedPeople = files.readJson('people.json')
  answer.resolve(picture())
  people.seen({ ...ada, id: 'U2' })
  await settled
  await people.backfill({ service: 'slack', senders: [ada], ask: async () => null })
  assert.deepEqual([files.walk(), files.readJson('people.json')], [['people.json'], savedPeople])
  assert.deepEqual(logged, [])
})

test('under a flow all of it waits for settle, and comes in sorted order', async () => {
  const { people, asked, files } = registry({ flow: true })
  const ask = async () => null
  const sender = (id: string) => ({ id, name: id, pic: `https://a.test/${id}` })
  people.seen({ service: 'slack', account: 'T1', ...sender('z') })
  const backfills = ['T2', 'T1'].map((account) =>
    people.backfill({
      service: 'slack',
      account,
      senders: () => {
        asked.push(account)
        return [sender(`${account}-b`), sender(`${account}-a`)]
      },
      ask,
    }),
  )
  await setImmediate()
  assert.deepEqual([asked, files.walk()], [[], []])
  await Promise.all([people.settle(), people.settle(), ...backfills])
  const fetched = ['T1-a', 'T1-b', 'z', 'T2-a', 'T2-b'].map((id) => `https://a.test/${id}`)
  assert.deepEqual(asked, ['T1', 'T2', ...fetched])

  const unsettled = people.backfill({ service: 'slack', senders: [ada], ask })
  people.stop()
  await unsettled
  assert.equal(people.list().length, 5)
})

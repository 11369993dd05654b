import assert from 'node:assert/strict'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterEach, test } from 'node:test'
import { patientDispatcher } from '#packages/os'
import { makeId } from './ids.ts'
import { Clock, Ids, Net } from './seams.ts'

afterEach(() => {
  Clock.use(null)
  Ids.use(null)
  Net.use(null)
})

interface Closable {
  close(): Promise<void>
}

/** Gives 0, 1, 2, … 255, 0, … */
function counting() {
  let next = 0
  return { bytes: (count: number) => Uint8Array.from({ length: count }, () => next++) }
}

test('a swap reaches those who hold an operation, and null undoes it', async () => {
  const { now } = Clock
  const { hex } = Ids
  const { fetch } = Net
  Clock.use({ now: () => 1000 })
  Ids.use({ bytes: (count) => new Uint8Array(count).fill(0xab) })
  Net.use(async (request) => new Response(`recorded ${request}`))

  assert.equal(now(), 1000)
  assert.equal(Clock.date().getTime(), 1000)
  assert.ok(Clock.wall() > 1000)
  assert.equal(hex(4), 'abababab')
  assert.equal(await (await fetch('https://a.test')).text(), 'recorded https://a.test')
  assert.deepEqual([Clock.real(), Ids.real(), Net.real()], [false, false, false])

  Clock.use(null)
  Ids.use(null)
  Net.use(null)
  assert.ok(now() > 1000)
  assert.notEqual(hex(4), 'abababab')
  assert.deepEqual([Clock.real(), Ids.real(), Net.real()], [true, true, true])
})

test('a world id is new at every replay and keeps the ids after it in step', () => {
  Ids.use(counting())
  const recorded = [Ids.uuid(), Ids.uuid(), Ids.uuid()]
  assert.equal(recorded[0], '00010203-0405-4607-8809-0a0b0c0d0e0f')

  Ids.use(counting())
  const replayed = [Ids.uuid(), Ids.world(), Ids.uuid()]
  assert.deepEqual([replayed[0], replayed[2]], [recorded[0], recorded[2]])
  assert.notEqual(replayed[1], recorded[1])
  assert.match(
    replayed[1] ?? '',
    /^[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/,
  )
})

for (const [byte, chance] of [
  [0x00, 0],
  [0xff, 1 - 2 ** -48],
] as const) {
  test(`six bytes of ${byte} make the chance ${chance}`, () => {
    Ids.use({ bytes: (count) => new Uint8Array(count).fill(byte) })
    assert.equal(Ids.chance(), chance)
  })
}

test('no id comes twice, however many are made at once', () => {
  Clock.use({ now: () => 5 })
  const ids = Array.from({ length: 30_000 }, () => makeId('run'))
  assert.equal(new Set(ids).size, ids.length)
})

test('an id is its prefix, the time and six digits', () => {
  Clock.use({ now: () => 1_700_000_000_000 })
  Ids.use(counting())
  assert.equal(makeId('run'), 'run-loyw3v28000102')
})

test('the real fetch waits past the platform’s own time limit', async () => {
  // Stands in for the usual 300 s; Node checks its limits once a second.
  const Dispatcher = patientDispatcher().constructor as new (options: object) => Closable
  const usual = [1, 2]
    .map((form) => Symbol.for(`undici.globalDispatcher.${form}`))
    .find((name) => Reflect.get(globalThis, name) instanceof Dispatcher)
  assert.ok(usual)
  const before = Reflect.get(globalThis, usual)
  const hasty = new Dispatcher({ headersTimeout: 100 })
  const server = createServer((request, response) => {
    setTimeout(() => response.end(request.method), 1500)
  })
  await new Promise<void>((ready) => server.listen(0, '127.0.0.1', ready))
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  const options = { method: 'POST', headers: { connection: 'close' } }
  Reflect.set(globalThis, usual, hasty)
  try {
    const [bare, patient] = await Promise.allSettled([
      fetch(address, { ...options, dispatcher: hasty } as RequestInit),
      Net.world(address, options).then((answer) => answer.text()),
    ])
    assert.equal(bare.status, 'rejected')
    assert.deepEqual(patient, { status: 'fulfilled', value: 'POST' })
  } finally {
    Reflect.set(globalThis, usual, before)
    server.close()
    await hasty.close()
  }
})

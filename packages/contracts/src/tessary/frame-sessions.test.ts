import assert from 'node:assert/strict'
import { test } from 'node:test'
import { makeDeviceKey } from './device-keys.ts'
import { toBase64 } from './encodings.ts'
import { type FrameSessionsOptions, makeFrameSessions, type OpenedFrame } from './frame-sessions.ts'
import type { Frame } from './frames.ts'
import type { FrameSession } from './handshake.ts'
import { FRAME_WINDOW_MS } from './limits.ts'
import { signedFrame } from './sealing.ts'
import { openSessionFrame, sessionFrame, sessionIdOf } from './session-frames.ts'

const keys = [makeDeviceKey(), makeDeviceKey()].sort((a, b) => (a.public.id < b.public.id ? -1 : 1))
const [low, high] = keys as [(typeof keys)[0], (typeof keys)[0]]

/** Two devices with a relay between them, which carries frames when it is told to. */
function twoDevices() {
  const wire: Frame[] = []
  const relay = { time: 1_000_000, up: true, n: 0 }
  const ada = device(low)
  const bob = device(high)

  function device(key: typeof low, options: Partial<FrameSessionsOptions> = {}) {
    const sessions = makeFrameSessions({
      secret: () => key.secret,
      now: () => relay.time,
      open: () => relay.up,
      put(frame) {
        if (relay.up) wire.push(frame)
        return relay.up
      },
      nextN: () => ++relay.n,
      ...options,
    })
    return { ...sessions, key: key.public, heard: [] as unknown[], refused: [] as string[] }
  }

  function receive(to: ReturnType<typeof device>, frame: Frame): OpenedFrame {
    const opened = to.open(frame, frame.from === low.public.id ? low.public : high.public)
    if ('body' in opened) to.heard.push(opened.body)
    if ('refused' in opened) to.refused.push(opened.refused)
    return opened
  }

  return {
    ada,
    bob,
    relay,
    wire,
    device,
    receive,
    /** Carries all there is, and what is said in answer. */
    carry(reachable = [ada, bob]) {
      for (let frame = wire.shift(); frame; frame = wire.shift()) {
        const to = reachable.find(({ key }) => key.id === frame?.to)
        if (to) receive(to, frame)
      }
    },
  }
}

test('frames wait for one start, then go in order, and back under the same session', () => {
  const { ada, bob, wire, carry } = twoDevices()
  assert.ok(ada.send(bob.key, 'message', { say: 1 }))
  assert.ok(ada.send(bob.key, 'message', { say: 2 }))
  assert.deepEqual(
    wire.map(({ kind }) => kind),
    ['handshake'],
  )
  carry()
  bob.send(ada.key, 'receipt', { got: 2 })
  carry()
  assert.deepEqual([bob.heard, ada.heard], [[{ say: 1 }, { say: 2 }], [{ got: 2 }]])
  assert.deepEqual(ada.held()[0]?.session, bob.held()[0]?.session)
})

test('a device whose key agrees with none gets nothing, and stops nobody', () => {
  const { ada, bob, wire } = twoDevices()
  const odd = { ...bob.key, sealPub: toBase64(new Uint8Array(32)) }
  const went = (['message', 'ended'] as const).map((kind) => ada.send(odd, kind, {}))
  assert.deepEqual({ went, wire }, { went: [false, false], wire: [] })
})

test('two starts at once make one session, and nothing is lost', () => {
  const { ada, bob, carry } = twoDevices()
  ada.send(bob.key, 'message', { from: 'ada' })
  bob.send(ada.key, 'message', { from: 'bob' })
  carry()
  assert.deepEqual([bob.heard, ada.heard], [[{ from: 'ada' }], [{ from: 'bob' }]])
  assert.equal(ada.held()[0]?.session, bob.held()[0]?.session)
  assert.deepEqual([ada.refused, bob.refused], [[], []])
})

for (const [name, keepsOpened, again] of [
  ['hears again only what it missed', true, [{ say: 2 }]],
  ['without its numbers hears all again', false, [{ say: 1 }, { say: 2 }]],
] as const) {
  test(`a device that starts afresh ${name}`, () => {
    const { ada, relay, wire, device, carry } = twoDevices()
    const opened = new Map<string, number>()
    const before = device(high, { opened })
    ada.send(before.key, 'message', { say: 1 })
    carry([ada, before])
    assert.deepEqual(before.heard, [{ say: 1 }])

    ada.send(before.key, 'message', { say: 2 })
    ada.send(before.key, 'event', { late: true })
    wire.length = 0
    relay.time += 1000
    const after = device(high, keepsOpened ? { opened } : {})
    after.send(ada.key, 'hello', { back: true })
    carry([ada, after])
    assert.deepEqual(after.heard, again)
    assert.deepEqual(ada.heard, [{ back: true }])
  })
}

test('a frame of a lost session makes the device start anew, and comes again', () => {
  const { ada, bob, relay, device, carry } = twoDevices()
  ada.send(bob.key, 'message', { say: 1 })
  carry()
  relay.time += 1000
  const opened = new Map([[low.public.id, relay.n]])
  const restarted = device(high, { opened })
  ada.send(bob.key, 'message', { say: 2 })
  carry([ada, restarted])
  assert.deepEqual(
    { refused: restarted.refused, heard: restarted.heard },
    { refused: ['session'], heard: [{ say: 2 }] },
  )
})

test('two devices that hold different sessions find back to one', () => {
  const { ada, bob, relay, wire, device, receive, carry } = twoDevices()
  ada.send(bob.key, 'message', { say: 1 })
  carry()
  device(high).send(ada.key, 'message', {})
  for (const frame of wire.splice(0)) receive(ada, frame)
  wire.length = 0

  relay.time += 11_000
  for (const say of [2, 3]) bob.send(ada.key, 'message', { say })
  carry()
  ada.send(bob.key, 'message', { say: 4 })
  carry()
  assert.deepEqual(
    [ada.heard, bob.heard],
    [
      [{ say: 2 }, { say: 3 }],
      [{ say: 1 }, { say: 4 }],
    ],
  )
})

test('a dropped notice names the frames as their sender knows them', () => {
  const { ada, bob, wire, carry } = twoDevices()
  const first = ada.send(bob.key, 'message', { say: 1 })
  const second = ada.send(bob.key, 'message', { say: 2 })
  const start = wire.splice(0)[0]?.n ?? 0
  assert.deepEqual(ada.dropped(start, 'off'), { peer: bob.key.id, nums: [start, first, second] })
  carry()
  assert.deepEqual(bob.heard, [])

  const third = ada.send(bob.key, 'message', { say: 3 })
  const handshake = wire.shift()
  const answer = handshake && bob.open(handshake, ada.key) && wire.shift()
  assert.ok(answer && ada.open(answer, bob.key))
  const sent = wire.shift()?.n ?? 0
  assert.notEqual(sent, third)
  assert.deepEqual(ada.dropped(sent, 'rate'), { peer: bob.key.id, nums: [third] })
  assert.ok(ada.has(bob.key.id))
  const fourth = Number(ada.send(bob.key, 'message', { say: 4 }))
  assert.deepEqual(ada.dropped(fourth, 'off'), { peer: bob.key.id, nums: [fourth] })
  assert.equal(ada.has(bob.key.id), false)
})

test('a start whose answer was lost is made anew once its device hears the other', () => {
  const { ada, bob, relay, wire, receive, carry } = twoDevices()
  ada.send(bob.key, 'message', { say: 1 })
  const start = wire.shift()
  assert.ok(start)
  receive(bob, start)
  // The relay swallows what bob answers.
  wire.length = 0
  relay.time += 10_000
  bob.send(ada.key, 'message', { back: true })
  carry()
  assert.deepEqual([bob.heard, ada.heard], [[{ say: 1 }], [{ back: true }]])
})

test('a start held back for the relay’s rate gives way to the other device’s own', () => {
  const { ada, bob, wire, receive, carry } = twoDevices()
  ada.send(bob.key, 'message', { lost: true })
  bob.send(ada.key, 'message', { from: 'bob' })
  const [held, theirs] = wire.splice(0)
  assert.ok(held && theirs)
  receive(ada, theirs)
  wire.length = 0
  ada.dropped(held.n, 'rate')
  carry()
  assert.deepEqual(ada.heard, [{ from: 'bob' }])
})

test('an answer that the relay dropped doesn’t leave the devices apart', async () => {
  const { ada, bob, wire, receive, carry } = twoDevices()
  ada.send(bob.key, 'message', { say: 1 })
  const start = wire.shift()
  assert.ok(start)
  receive(bob, start)
  const lostMessage = bob.send(ada.key, 'message', { lost: true })
  const answer = wire.splice(0)[0]?.n ?? 0
  assert.deepEqual(bob.dropped(answer, 'rate'), { peer: ada.key.id, nums: [answer, lostMessage] })

  await Promise.resolve()
  ada.send(bob.key, 'message', { say: 2 })
  carry()
  assert.deepEqual(bob.heard, [{ say: 1 }, { say: 2 }])
})

for (const [name, dropsNext] of [
  ['', false],
  [', nor does a dropped second one', true],
] as const) {
  test(`a start that comes after a restart doesn’t leave the devices apart${name}`, async () => {
    const { ada, bob, wire, device, receive, carry } = twoDevices()
    ada.send(bob.key, 'message', { say: 1 })
    await Promise.resolve()
    ada.send(bob.key, 'message', { say: 2 })
    const late = wire.pop()
    carry()
    const restarted = device(high)
    assert.ok(late && receive(restarted, late))
    const answer = wire.shift()
    assert.ok(answer && receive(ada, answer))
    if (dropsNext) ada.dropped(wire.shift()?.n ?? 0, 'rate')
    carry([ada, restarted])

    ada.send(bob.key, 'message', { say: 3 })
    restarted.send(ada.key, 'message', { back: true })
    carry([ada, restarted])
    assert.deepEqual([restarted.heard, ada.heard], [[{ say: 3 }], [{ back: true }]])
  })
}

test('a session ends after ten idle minutes, and a link that is down sends nothing', () => {
  const { ada, bob, relay, wire, carry } = twoDevices()
  ada.send(bob.key, 'message', { say: 1 })
  carry()
  relay.time += FRAME_WINDOW_MS - 1
  ada.send(bob.key, 'message', { say: 2 })
  assert.equal(wire[0]?.kind, 'message')
  carry()
  relay.time += FRAME_WINDOW_MS
  ada.send(bob.key, 'message', { say: 3 })
  assert.equal(wire[0]?.kind, 'handshake')
  carry()
  assert.deepEqual(bob.heard, [{ say: 1 }, { say: 2 }, { say: 3 }])

  relay.up = false
  assert.equal(ada.send(bob.key, 'message', { say: 4 }), false)
  ada.forgetAll()
  assert.deepEqual([ada.held(), ada.talking(bob.key.id)], [[], undefined])
})

test('the keys of an idle session don’t stay in memory', (t) => {
  t.mock.timers.enable({ apis: ['setTimeout'] })
  const { ada, bob, relay, device, carry } = twoDevices()
  const made: FrameSession[] = []
  const eager = device(high, { made: (_, session) => made.push(session) })
  ada.send(bob.key, 'message', { say: 1 })
  carry([ada, eager])
  const isWiped = () => made.map(({ tx, rx }) => [...tx, ...rx].every((byte) => byte === 0))
  assert.deepEqual(isWiped(), [false])

  relay.time += FRAME_WINDOW_MS
  t.mock.timers.tick(FRAME_WINDOW_MS)
  assert.deepEqual(isWiped(), [true])
  assert.deepEqual(eager.held(), [])
})

test('what comes in the wrong way is refused', () => {
  const { ada, bob, wire, receive, carry } = twoDevices()
  ada.send(bob.key, 'message', { say: 1 })
  carry()
  ada.send(bob.key, 'message', { say: 2 })
  const [frame] = wire.splice(0)
  assert.ok(frame)
  const sealedAlone = signedFrame(low.secret, {
    from: ada.key.id,
    to: bob.key.id,
    n: 99,
    now: 0,
    kind: 'message',
    plainBody: {},
    toSealPub: bob.key.sealPub,
  })
  const stranger = { ...sealedAlone, kind: 'link' as const }
  for (const [received, answer] of [
    [{ ...frame, at: 1 }, { refused: 'seal' }],
    [frame, { body: { say: 2 } }],
    [frame, { refused: 'replay' }],
    [{ ...frame, kind: 'handshake' as const }, { refused: 'handshake' }],
    [sealedAlone, { refused: 'static' }],
    [stranger, { refused: 'seal' }],
  ] as const) {
    assert.deepEqual(receive(bob, received), answer)
  }
})

test('no number is used twice under a session', () => {
  const session = {
    id: 'a'.repeat(32),
    tx: new Uint8Array(32),
    rx: new Uint8Array(32),
    sent: 0,
    got: 0,
  }
  const frame = (n: number) =>
    sessionFrame(low.secret, session, {
      from: 'a',
      to: 'b',
      n,
      now: 0,
      kind: 'hello',
      plainBody: n,
    })

  assert.throws(() => frame(0), /already used/)
  assert.throws(() => frame(1.5), /not a frame number/)
  const sent = frame(2 ** 33)
  assert.throws(() => frame(2 ** 33), /already used/)
  assert.equal(sessionIdOf(sent), session.id)
  assert.equal(openSessionFrame(session, sent), 2 ** 33)
  assert.throws(() => openSessionFrame(session, sent), /replay/)
  assert.equal(openSessionFrame(session, sent, { replay: false }), 2 ** 33)
})

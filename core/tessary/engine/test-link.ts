import { setImmediate as turn } from 'node:timers/promises'
import { type Frame, type FrameKind, present } from '#packages/contracts'
import { makeFrameSessions } from '#packages/contracts/tessary-crypto.ts'
import { writeChain, writePhones } from './device/records.ts'
import { type TestDevice, testDevice, testList } from './test-home.ts'
import type { FeatureState } from './types/feature-state.ts'

/** The link of a home as a test plays it, open, with devices that are nothing but their sessions. */
export function testLink(n: FeatureState) {
  const others = new Map<string, (frame: Frame) => void>()
  /** Every frame that this home sent. */
  const sent: Frame[] = []
  n.link = {
    want() {},
    isOpen: () => true,
    send(text) {
      const frame = JSON.parse(text) as Frame
      sent.push(frame)
      setImmediate(() => others.get(frame.to)?.(frame))
      return true
    },
  }

  return {
    sent,
    /** What the relay sends, taken to its end. */
    async down(message: unknown) {
      await n.on.down(message)
      await settle()
    },
    /** A device that can talk to this home, and keeps what it hears. */
    plug(device: TestDevice) {
      const heard: { kind: FrameKind; body: unknown }[] = []
      let number = n.sw.wall()
      const sessions = makeFrameSessions({
        secret: () => device.secret,
        now: () => n.sw.wall(),
        open: () => true,
        put: (frame) => {
          setImmediate(() => void n.on.down(frame))
          return true
        },
        nextN: () => ++number,
      })
      others.set(device.id, (frame) => {
        const home = n.secret && testDevice('mac', n.secret)
        const opened = home && sessions.open(frame, home)
        if (opened && 'body' in opened) heard.push({ kind: frame.kind, body: opened.body })
      })
      return {
        heard,
        async send(kind: FrameKind, body: object) {
          if (n.secret) sessions.send(testDevice('mac', n.secret), kind, body)
          await settle()
        },
      }
    },
  }
}

/** Puts devices on the home’s list; the phones among them are signed in here. */
export function listed(n: FeatureState, handle: string, ...others: TestDevice[]) {
  if (!n.secret) throw new Error('the home has no device yet')
  const me = testDevice('mac', n.secret)
  writeChain(n, testList(handle, [me], [me, ...others]))
  const phones = others.filter(({ kind }) => kind === 'web')
  writePhones(
    n,
    phones.map(({ id, signPub, sealPub }) =>
      present({ id, signPub, sealPub, name: 'Phone', joined: 1 }),
    ),
  )
}

/** Until frames have gone to and fro, a handshake with what waited for it included. */
export async function settle() {
  for (let turns = 0; turns < 20; turns++) await turn()
}

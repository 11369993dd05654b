import { setImmediate as turn } from 'node:timers/promises'
import { wireOf } from '#packages/contracts/tessary-crypto.ts'
import { background } from '../../background.ts'
import { sessionsOf } from '../../frames/sessions.ts'
import { perState } from '../../per-state.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import { isSaved, onceSaved } from '../kept/save-chat.ts'
import { bytesHere } from './files-here.ts'
import { knownDevice } from './known-device.ts'
import { owedCopy, sendRecord } from './one-copy.ts'
import { sendTo } from './send-to.ts'
import { wentWhole } from './unanswered.ts'

/*
 * Copies of messages on their way to devices. A copy stays owed until its device says that it came,
 * so what breaks off here is sent again once the device is heard.
 */

const ANSWER_MS = 5_000
const LOOK_MS = 50

/** Copies that go in one turn of work: a device may be owed thousands, a group have hundreds. */
const AT_ONCE = 25

/** Those with files go one after another: all at once they could fill the memory. */
const withFiles = perState(() => ({
  waiting: new Map<string, { device: string; id: string }>(),
  busy: false,
}))

/** Sends a message to all devices that are owed it. */
export function sendToAll(n: FeatureState, devices: readonly string[], id: string) {
  for (const device of devices.slice(0, AT_ONCE)) sendCopies(n, device, [id])
  const others = devices.slice(AT_ONCE)
  if (others.length > 0) nextTurn(n, () => sendToAll(n, others, id))
}

/** Sends a device the copies that it is owed of these messages. */
export function sendCopies(n: FeatureState, device: string, ids: readonly string[]) {
  const to = knownDevice(n, device)
  if (!to) return
  for (const [at, id] of ids.entries()) {
    if (at === AT_ONCE) return nextTurn(n, () => sendCopies(n, device, ids.slice(at)))
    const copy = owedCopy(n, device, id)
    if (!copy) continue
    if (!isSaved(n, copy.chat)) {
      // Whoever gets it tells its writer, who owes this computer none then: first it is written.
      return onceSaved(n, copy.chat, () => sendCopies(n, device, ids.slice(at)))
    }
    if (copy.message.rec.files?.length) {
      withFiles(n).waiting.set(`${device} ${id}`, { device, id })
      void sendWaiting(n)
    } else if (sendRecord(n, to, copy)) {
      wentWhole(n, device, id, (late) => sendCopies(n, device, late))
    } else {
      return
    }
  }
}

function nextTurn(n: FeatureState, work: () => void) {
  void background(n, 'sending what devices are owed', async () => {
    await turn()
    work()
  })
}

async function sendWaiting(n: FeatureState) {
  const copies = withFiles(n)
  if (copies.busy) return
  copies.busy = true
  for (const [key, { device, id }] of copies.waiting) {
    copies.waiting.delete(key)
    await background(n, 'sending a message with files', async () => {
      await turn()
      await sendWithFiles(n, device, id)
      // What goes before the device answered waits in memory, with its files.
      await hasAnswered(n, device)
    })
  }
  copies.busy = false
}

async function sendWithFiles(n: FeatureState, device: string, id: string) {
  const to = knownDevice(n, device)
  const copy = owedCopy(n, device, id)
  if (!to || !copy) return
  const bytes = new Map<number, Uint8Array>()
  for (const index of copy.message.rec.files?.keys() ?? []) {
    const file = bytesHere(n, id, index)
    if (!file) return
    bytes.set(index, file)
  }
  const { data, parts } = wireOf(copy.message.rec, bytes)
  if (!sendRecord(n, to, copy, data)) return
  for (const part of parts) {
    await turn()
    const goesOn = (await hasAnswered(n, device)) && owedCopy(n, device, id)
    if (!goesOn || !sendTo(n, to, 'message', { part })) return
  }
  wentWhole(n, device, id, (late) => sendCopies(n, device, late))
}

/** Whether there is a session with the device, after some patience while one is made. */
export async function hasAnswered(n: FeatureState, device: string): Promise<boolean> {
  const sessions = sessionsOf(n)
  for (let waited = 0; !sessions.has(device); waited += LOOK_MS) {
    if (waited >= ANSWER_MS || !sessions.talking(device)) return false
    await new Promise<void>((done) => {
      n.e.after(LOOK_MS, 'tessary: waiting for a device', done)
    })
  }
  return true
}

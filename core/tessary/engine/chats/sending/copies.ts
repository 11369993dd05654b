import { setImmediate as nextTurn } from 'node:timers/promises'
import { wireOf } from '#packages/contracts/tessary-crypto.ts'
import { background } from '../../background.ts'
import { sessionsOf } from '../../frames/sessions.ts'
import { perState } from '../../per-state.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import { bytesHere } from './files-here.ts'
import { knownDevice } from './known-device.ts'
import { owedCopy, sendRecord } from './one-copy.ts'
import { sendTo } from './send-to.ts'

/*
 * Copies of messages on their way to devices. A copy stays owed until its device says that it came,
 * so what breaks off here is sent again once the device is heard.
 */

const ANSWER_MS = 5_000
const LOOK_MS = 50

/** Copies that go in one turn of work: a device that was off for weeks is owed thousands. */
const AT_ONCE = 50

/** Those with files go one after another: all at once they could fill the memory. */
const withFiles = perState(() => ({
  waiting: new Map<string, { device: string; id: string }>(),
  busy: false,
}))

/** Sends a device the copies that it is owed of these messages. */
export function sendCopies(n: FeatureState, device: string, ids: readonly string[]) {
  const to = knownDevice(n, device)
  if (!to) return
  for (const id of ids.slice(0, AT_ONCE)) {
    const owed = owedCopy(n, device, id)
    if (!owed) continue
    if (owed.message.rec.files?.length) withFiles(n).waiting.set(`${device} ${id}`, { device, id })
    else if (!sendRecord(n, to, owed)) return
  }
  void sendWaiting(n)
  if (ids.length <= AT_ONCE) return
  void background(n, 'sending what a device is owed', async () => {
    await nextTurn()
    sendCopies(n, device, ids.slice(AT_ONCE))
  })
}

async function sendWaiting(n: FeatureState) {
  const copies = withFiles(n)
  if (copies.busy) return
  copies.busy = true
  for (const [key, { device, id }] of copies.waiting) {
    copies.waiting.delete(key)
    await background(n, 'sending a message with files', () => sendWithFiles(n, device, id))
  }
  copies.busy = false
}

async function sendWithFiles(n: FeatureState, device: string, id: string) {
  const to = knownDevice(n, device)
  const owed = owedCopy(n, device, id)
  if (!to || !owed) return
  const bytes = new Map<number, Uint8Array>()
  for (const index of owed.message.rec.files?.keys() ?? []) {
    const file = bytesHere(n, id, index)
    if (!file) return
    bytes.set(index, file)
  }
  const { data, parts } = wireOf(owed.message.rec, bytes)
  if (!sendRecord(n, to, owed, data)) return
  for (const part of parts) {
    await nextTurn()
    // What goes before the device answered waits in memory, with its files.
    const goesOn = (await hasAnswered(n, device)) && owedCopy(n, device, id)
    if (!goesOn || !sendTo(n, to, 'message', { part })) return
  }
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

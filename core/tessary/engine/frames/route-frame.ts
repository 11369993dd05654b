import { type Frame, isRecord } from '#packages/contracts'
import type { ChainDevice } from '#packages/contracts/tessary-crypto.ts'
import { background } from '../background.ts'
import { machinesOf, ownOthers, phonesOf } from '../device/records.ts'
import { changed } from '../device/told.ts'
import { headSeen } from '../list/read-again.ts'
import { answerPhone } from '../phones/answer.ts'
import type { Sender, TrustedPhone } from '../types/devices.ts'
import type { FeatureState } from '../types/feature-state.ts'
import { greet, keepPhoneName } from './greet.ts'
import { keepComputerName } from './greet-computer.ts'
import { heardFrom } from './heard.ts'
import { count } from './send.ts'
import { takeFrame } from './take-frame.ts'

/**
 * Takes one frame. Whether its sender is one of the person’s own is asked afresh each time: a
 * device that left the list is nobody’s. `again` marks a frame that is looked at a second time.
 */
export async function routeFrame(n: FeatureState, frame: Frame, again = false) {
  const isSender = ({ id }: { id: string }) => id === frame.from
  const phone = phonesOf(n).find(isSender)
  if (phone) return phoneFrame(n, phone, frame)
  const own = ownOthers(n).find(isSender)
  if (own) return ownFrame(n, own, frame)
  const machine = machinesOf(n).find(isSender)
  if (machine) return machineFrame(n, machine, frame)
  return n.on.friendFrame(frame, again)
}

async function phoneFrame(n: FeatureState, phone: TrustedPhone, frame: Frame) {
  const body = takeFrame(n, phone, frame)
  if (body === undefined) return
  headSeen(n, frame.head)
  if (frame.kind === 'handshake') return heardFrom(n, phone.id)

  const before = n.presence.get(phone.id)
  const greeted = frame.kind !== 'hello' && before?.greeted === true
  n.presence.set(phone.id, { on: true, seen: n.sw.now(), greeted })
  if (!before?.on) n.on.tell({ kind: 'on', from: phone.id, to: ['mac'] })
  if (frame.kind === 'hello') {
    keepPhoneName(n, phone, body)
    greet(n, phone)
  }
  heardFrom(n, phone.id)

  if (frame.kind === 'hello') changed(n)
  else if (frame.kind === 'request') await answerPhone(n, phone, body)
  else if (frame.kind !== 'group') await ownWords(n, { device: phone, own: true }, frame, body)
  else if (isRecord(body) && body.changes) await n.on.groupFrame({ device: phone, own: true }, body)
  else count(n, 'group')
}

/** Of another computer, or of a phone that another computer signed in. */
async function ownFrame(n: FeatureState, device: ChainDevice, frame: Frame) {
  const body = takeFrame(n, device, frame)
  if (body === undefined) return
  headSeen(n, frame.head)
  if (frame.kind !== 'handshake') n.presence.set(device.id, { on: true, seen: n.sw.now() })
  heardFrom(n, device.id)
  void background(n, 'handing over the backup’s key', () => n.on.backupOwed(device.id))

  if (frame.kind === 'hello') return keepComputerName(n, device, body)
  const sender: Sender = { device, own: true }
  if (frame.kind !== 'group' && frame.kind !== 'backup') return ownWords(n, sender, frame, body)
  if (device.kind !== 'mac') return
  await (frame.kind === 'group' ? n.on.groupFrame(sender, body) : n.on.backupIn(sender, body))
}

async function ownWords(n: FeatureState, sender: Sender, frame: Frame, body: unknown) {
  if (frame.kind === 'message') await n.on.messageIn(sender, frame, body)
  if (frame.kind === 'receipt') await n.on.receiptIn(sender, body)
  if (frame.kind === 'friend') await n.on.addedBy(sender, body)
}

/** Nothing is taken from a container machine but that it is there. */
function machineFrame(n: FeatureState, machine: ChainDevice, frame: Frame) {
  const body = takeFrame(n, machine, frame, 'not for this device')
  if (body === undefined) return
  headSeen(n, frame.head)
  n.presence.set(machine.id, { on: true, seen: n.sw.now() })
  if (frame.kind !== 'handshake') count(n, 'machine')
  changed(n)
}

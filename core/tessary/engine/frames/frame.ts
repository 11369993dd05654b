import { type Frame, isRecord } from '#packages/contracts'
import type { ChainDevice } from '#packages/contracts/tessary-crypto.ts'
import { background } from '../background.ts'
import { machinesOf, ownOthers, phonesOf } from '../device/records.ts'
import { changed } from '../device/told.ts'
import { headSeen } from '../list/read-again.ts'
import { answer } from '../phones/answer.ts'
import type { Sender, TrustedPhone } from '../types/devices.ts'
import type { FeatureState } from '../types/feature-state.ts'
import { greet, keepPhoneName } from './greet.ts'
import { heardFrom } from './heard.ts'
import { count } from './send.ts'
import { takeFrame } from './take-frame.ts'

/**
 * Takes one frame. Whether its sender is one of the person’s own is asked afresh each time: a
 * device that left the list is nobody’s. `again` marks a frame that is looked at a second time.
 */
export async function frame(n: FeatureState, given: Frame, again = false) {
  const sent = ({ id }: { id: string }) => id === given.from
  const phone = phonesOf(n).find(sent)
  if (phone) return phoneFrame(n, phone, given)
  const own = ownOthers(n).find(sent)
  if (own) return ownFrame(n, own, given)
  const machine = machinesOf(n).find(sent)
  if (machine) return machineFrame(n, machine, given)
  return n.on.friendFrame(given, again)
}

async function phoneFrame(n: FeatureState, phone: TrustedPhone, given: Frame) {
  const body = takeFrame(n, phone, given)
  if (body === undefined) return
  headSeen(n, given.head)
  if (given.kind === 'handshake') return heardFrom(n, phone.id)

  const before = n.presence.get(phone.id)
  const greeted = given.kind !== 'hello' && before?.greeted === true
  n.presence.set(phone.id, { on: true, seen: n.sw.now(), greeted })
  if (!before?.on) n.on.tell({ kind: 'on', from: phone.id, to: ['mac'] })
  if (given.kind === 'hello') {
    keepPhoneName(n, phone, body)
    greet(n, phone)
  }
  heardFrom(n, phone.id)

  if (given.kind === 'hello') changed(n)
  else if (given.kind === 'request') await answer(n, phone, body)
  else if (given.kind !== 'group') await ownWords(n, { device: phone, own: true }, given, body)
  else if (isRecord(body) && body.changes) await n.on.groupFrame({ device: phone, own: true }, body)
  else count(n, 'group')
}

/** Of another computer, or of a phone that another computer signed in. */
async function ownFrame(n: FeatureState, device: ChainDevice, given: Frame) {
  const body = takeFrame(n, device, given)
  if (body === undefined) return
  headSeen(n, given.head)
  if (given.kind !== 'handshake') n.presence.set(device.id, { on: true, seen: n.sw.now() })
  heardFrom(n, device.id)
  void background(n, 'handing over the backup’s key', () => n.on.backupOwed(device.id))

  const sender: Sender = { device, own: true }
  if (given.kind !== 'group' && given.kind !== 'backup') return ownWords(n, sender, given, body)
  if (device.kind !== 'mac') return
  await (given.kind === 'group' ? n.on.groupFrame(sender, body) : n.on.backupIn(sender, body))
}

async function ownWords(n: FeatureState, sender: Sender, given: Frame, body: unknown) {
  if (given.kind === 'message') await n.on.messageIn(sender, given, body)
  if (given.kind === 'receipt') await n.on.receiptIn(sender, body)
  if (given.kind === 'friend') await n.on.addedBy(sender, body)
}

/** Nothing is taken from a container machine but that it is there. */
function machineFrame(n: FeatureState, machine: ChainDevice, given: Frame) {
  const body = takeFrame(n, machine, given, 'not for this device')
  if (body === undefined) return
  headSeen(n, given.head)
  n.presence.set(machine.id, { on: true, seen: n.sw.now() })
  if (given.kind !== 'handshake') count(n, 'machine')
  changed(n)
}

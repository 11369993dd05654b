import { isRecord } from '#packages/contracts'
import { type DevicePublic, isReceipt, type Receipt } from '#packages/contracts/tessary-crypto.ts'
import { sessionsOf } from '../../frames/sessions.ts'
import { ownFile } from '../../own-file.ts'
import type { InFlight, OwedReceipt } from '../../types/chats.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import { knownDevice } from './known-device.ts'
import { sendTo } from './send-to.ts'

/*
 * What this computer says of messages that came. Nobody answers a receipt, so one is owed only until
 * it went, and again when it is reported lost.
 */

export const RECEIPTS = 'receipts.json'

export function sendReceipt(n: FeatureState, to: DevicePublic, receipt: Receipt) {
  if (!sendTo(n, to, 'receipt', receipt)) oweReceipts(n, [{ to: to.id, ...receipt }])
}

/** Sends again the receipts that are owed to a device. */
export function resendReceipts(n: FeatureState, device: string) {
  const owed = owedReceipts(n)
  const receiver = knownDevice(n, device)
  const stillOwed = owed.filter(({ to, said, ids }) => {
    return to !== device || !receiver || !sendTo(n, receiver, 'receipt', { said, ids })
  })
  if (stillOwed.length < owed.length) receiptsFile(n).write(stillOwed)
}

/** The frame of that number was lost: a receipt in it is owed again, as a message’s copy still is. */
export function droppedFrame(n: FeatureState, number: number) {
  const sends = n.inflight.get(number) ?? []
  n.inflight.delete(number)
  oweThese(n, sends)
}

/**
 * Says again what was said lately: the link can have been dead for a minute before it closed, and
 * nobody asks for a receipt that was lost with it.
 */
export function receiptsAgain(n: FeatureState) {
  const sends = [...n.inflight.values()].flat()
  n.inflight.clear()
  oweThese(n, sends)
  for (const device of new Set(sends.map(({ to }) => to))) {
    if (sessionsOf(n).has(device)) resendReceipts(n, device)
  }
}

function oweThese(n: FeatureState, sends: readonly InFlight[]) {
  oweReceipts(
    n,
    sends.flatMap(({ to, receipt }) => (receipt ? [{ to, ...receipt }] : [])),
  )
}

/** Forgets receipts to those devices, and what receipts say of those messages. */
export function letGoReceipts(
  n: FeatureState,
  { devices = [], messages }: { devices?: readonly string[]; messages?: ReadonlySet<string> },
) {
  const owed = owedReceipts(n)
  if (owed.length === 0) return
  const stillOwed = owed
    .filter(({ to }) => !devices.includes(to))
    .map((receipt) => ({ ...receipt, ids: receipt.ids.filter((id) => !messages?.has(id)) }))
    .filter(({ ids }) => ids.length > 0)
  receiptsFile(n).write(stillOwed)
}

function oweReceipts(n: FeatureState, receipts: readonly OwedReceipt[]) {
  if (receipts.length === 0) return
  const owed = [...owedReceipts(n)]
  for (const { to, said, ids } of receipts) {
    const at = owed.findIndex((other) => other.to === to && other.said === said)
    const before = owed[at]?.ids ?? []
    const both = { to, said, ids: [...new Set([...before, ...ids])] }
    if (at < 0) owed.push(both)
    else owed[at] = both
  }
  receiptsFile(n).write(owed)
}

function owedReceipts(n: FeatureState): readonly OwedReceipt[] {
  return receiptsFile(n).read() ?? []
}

function receiptsFile(n: FeatureState) {
  return ownFile<readonly OwedReceipt[]>(n, RECEIPTS, (json) =>
    Array.isArray(json) ? json.filter(isOwedReceipt) : undefined,
  )
}

function isOwedReceipt(value: unknown): value is OwedReceipt {
  return isRecord(value) && typeof value.to === 'string' && isReceipt(value)
}

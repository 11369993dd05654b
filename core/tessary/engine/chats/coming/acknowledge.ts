import type { DevicePublic, MessageRecord, Receipt } from '#packages/contracts/tessary-crypto.ts'
import { background } from '../../background.ts'
import { personOf } from '../../device/records.ts'
import { settingsOf } from '../../device/settings.ts'
import { perState } from '../../per-state.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import { onceSaved } from '../kept/save-chat.ts'
import { isWhole } from '../sending/files-here.ts'
import { knownDevice } from '../sending/known-device.ts'
import { sendReceipt } from '../sending/receipts.ts'

/*
 * Whoever sent a message owes it until this computer says that it came. So nothing is said before the
 * message is whole here and written.
 */

interface Gathered extends Receipt {
  device: DevicePublic
}

/** What goes at the end of this turn of work, by device and word. */
const gathered = perState(() => new Map<string, Gathered>())

/** Tells devices that a message is whole on this computer. */
export function tellReached(
  n: FeatureState,
  chat: string,
  id: string,
  devices: readonly DevicePublic[],
) {
  onceSaved(n, chat, () => {
    for (const device of devices) gather(n, device, 'reached', id)
  })
}

/** Tells the devices that wrote messages that these were read; friends only as the person wants. */
export function tellRead(n: FeatureState, chat: string, records: readonly MessageRecord[]) {
  const me = personOf(n)?.handle
  const tellsFriends = settingsOf(n).receipts !== false
  const readRecords = records.filter((record) => {
    // One’s own in a chat with others arrive read, and nobody has to hear that.
    const isSaid = chat === 'self' || (tellsFriends && record.from !== me)
    return isSaid && isWhole(n, record)
  })
  onceSaved(n, chat, () => {
    for (const [id, written] of Map.groupBy(readRecords, ({ device }) => device)) {
      const device = knownDevice(n, id)
      if (device) for (const record of written) gather(n, device, 'read', record.id)
    }
  })
}

function gather(n: FeatureState, device: DevicePublic, said: Receipt['said'], id: string) {
  const receipts = gathered(n)
  if (receipts.size === 0) void background(n, 'saying what came', () => sendGathered(n))
  const key = `${said} ${device.id}`
  const receipt = receipts.get(key)
  if (receipt) receipt.ids.push(id)
  else receipts.set(key, { device, said, ids: [id] })
}

async function sendGathered(n: FeatureState) {
  await undefined
  const receipts = [...gathered(n).values()]
  gathered(n).clear()
  for (const { device, said, ids } of receipts) sendReceipt(n, device, { said, ids })
}

export function forgetGathered(n: FeatureState) {
  gathered(n).clear()
}

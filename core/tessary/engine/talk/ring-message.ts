import { isGroupId } from '#packages/contracts'
import type { MessageRecord } from '#packages/contracts/tessary-crypto.ts'
import { desktopRing } from '#packages/engine'
import { personOf } from '../device/records.ts'
import { log } from '../device/told.ts'
import type { FeatureState } from '../types/feature-state.ts'
import { messageRingOf } from './message-ring.ts'
import { ringPhones } from './ring-phones.ts'

/** The relay reads these: nobody’s words go into them. */
const LINE = 'A new message in your tessary'
const GROUP_LINE = 'A new message in a group of yours'

/** Rings for a message that came: on this computer with its first line, on phones without. */
export function ringMessage(n: FeatureState, chat: string, record: MessageRecord) {
  if (n.e.flow || record.from === personOf(n)?.handle) return
  void tryRing(n, 'this device', async () => {
    const ring = messageRingOf(n, chat, record)
    if (!ring) return
    const show = desktopRing()
    if (show) void tryRing(n, 'this computer', () => show(ring))
    const line = isGroupId(chat) ? GROUP_LINE : LINE
    void tryRing(n, 'the phones', () => ringPhones(n, line, { message: true }))
  })
}

async function tryRing(n: FeatureState, where: string, ring: () => Promise<unknown>) {
  try {
    await ring()
  } catch (error) {
    log(n, `a ring failed on ${where}`, error)
  }
}

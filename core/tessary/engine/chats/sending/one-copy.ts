import type { DevicePublic } from '#packages/contracts/tessary-crypto.ts'
import { deviceOf, ownOthers } from '../../device/records.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import { findMessage, type Kept } from '../kept/kept-chats.ts'
import { isWhole } from './files-here.ts'
import { sendTo } from './send-to.ts'

/** Undefined once the device has it, the message is deleted, or while its files aren’t all here. */
export function owedCopy(n: FeatureState, device: string, id: string): Kept | undefined {
  const entry = findMessage(n, id)
  const isOwed = entry?.message.owed?.includes(device) && isWhole(n, entry.message.rec)
  return isOwed ? entry : undefined
}

/** Sends the message’s own frame, with the files that are small enough for it. */
export function sendRecord(
  n: FeatureState,
  to: DevicePublic,
  { chat, message }: Kept,
  data?: string[],
): boolean {
  const { rec: record } = message
  const wasOff = n.off.has(to.id)
  const handedOn = record.device !== deviceOf(n)?.id
  const body = { record, ...(data && { data }), ...(handedOn && { hand: true as const }) }
  if (!sendTo(n, to, 'message', body)) return false

  const who = message.to?.[to.id]?.who
  const isOwn = ownOthers(n).some(({ id }) => id === to.id)
  if (isOwn || (who && !wasOff)) {
    const news = { from: 'mac', to: [to.id], chat, message: record.id, ...(!isOwn && { who }) }
    n.on.tell({ kind: 'message', ...news })
  }
  return true
}

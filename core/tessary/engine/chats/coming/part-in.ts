import { isMessagePart } from '#packages/contracts/tessary-crypto.ts'
import { background } from '../../background.ts'
import { changed, log } from '../../device/told.ts'
import { count } from '../../frames/send.ts'
import { takePart } from '../../phones/take-part.ts'
import type { Sender } from '../../types/devices.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import { findMessage } from '../kept/kept-chats.ts'
import { sendToAll } from '../sending/copies.ts'
import { isWhole } from '../sending/files-here.ts'
import { knownDevice } from '../sending/known-device.ts'
import { tellReached, tellRead } from './acknowledge.ts'
import { messageWaits } from './early.ts'
import { endWait, waitFor } from './waits.ts'

/** Takes one part of a file whose message is kept here already. */
export function partIn(n: FeatureState, from: Sender, part: unknown) {
  if (!isMessagePart(part)) return count(n, 'message part')
  const comes = messageWaits(n, part.id)
  if (comes) {
    return void background(n, 'taking a part of a file', async () => {
      await comes
      partIn(n, from, part)
    })
  }
  const entry = findMessage(n, part.id)
  if (!entry || isWhole(n, entry.message.rec)) return count(n, 'message part')
  const { chat, message } = entry
  const { rec, owed = [] } = message
  const handedOn = from.device.id !== rec.device
  if (handedOn && !from.own) return count(n, 'message part')

  const wait = waitFor(n, chat, rec)
  if (handedOn) wait.via = from.device
  const outcome = takePart(n, wait, part)
  if (outcome === 'bad') return count(n, 'message part')
  if (outcome === 'whole') {
    endWait(n, rec.id)
    const writer = knownDevice(n, rec.device)
    tellReached(
      n,
      chat,
      rec.id,
      [writer, wait.via].filter((device) => device !== undefined),
    )
    if (message.read !== undefined) tellRead(n, chat, [rec])
    sendToAll(n, owed, rec.id)
    log(n, 'a message’s files came whole')
  }
  changed(n)
}

import { type Frame, isRecord, present } from '#packages/contracts'
import { checkMessage, type MessageRecord } from '#packages/contracts/tessary-crypto.ts'
import { background } from '../../background.ts'
import { count } from '../../frames/send.ts'
import { heldFriend } from '../../friends/records.ts'
import { bringUpToDate } from '../../friends/upkeep/up-to-date.ts'
import { askForChanges, park } from '../../groups/parked.ts'
import { refetch } from '../../list/refetch.ts'
import { serial } from '../../list/serial.ts'
import type { Sender } from '../../types/devices.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import { groundComes } from './early.ts'
import { partIn } from './part-in.ts'
import { placeOf } from './place.ts'
import { takeCopy } from './take-copy.ts'

/** What was done before a message is looked at again. */
interface Tried {
  waited?: boolean
  listRead?: boolean
}

/** Takes what a `message` frame brings: a copy of a message, or a part of one of its files. */
export function messageIn(
  n: FeatureState,
  from: Sender,
  frame: Frame,
  body: unknown,
  { waited = false, listRead = false }: Tried = {},
) {
  if (!isRecord(body) || !(body.part || isRecord(body.record))) return count(n, 'message')
  if (body.part) return partIn(n, from, body.part)

  // Which devices may have written it is known once its place is.
  const shape = checkMessage(body.record, [])
  if (!shape.ok && shape.why !== 'device') return count(n, `message ${shape.why}`)
  const record = body.record as MessageRecord
  const hand = body.hand === true || undefined
  const place = placeOf(n, from, record, hand === true)
  const { device, own, friend } = from
  const parked = present({ rec: record, from: device.id, own, friend, hand })
  if (('ahead' in place || 'early' in place) && !waited) {
    return void background(n, 'taking a message that came early', async () => {
      await groundComes(n, record, () => 'ahead' in place && askForChanges(n, place.ahead, parked))
      messageIn(n, from, frame, body, { waited: true })
    })
  }
  if ('refused' in place) {
    if (place.refused === 'message not a member') tellOfRemoval(n, from, record)
    return count(n, place.refused)
  }
  if ('ahead' in place) return park(n, place.ahead, parked)

  const checked = checkMessage(record, place.writers)
  if (!checked.ok && checked.why === 'device' && hand && !listRead) {
    return void background(n, 'reading a writer’s list again', async () => {
      // Without an answer, the message comes again once this computer is heard anew.
      await readWriter(n, record.from).catch(() => {})
      messageIn(n, from, frame, body, { waited, listRead: true })
    })
  }
  if (!checked.ok) return count(n, `message ${checked.why}`)
  takeCopy(n, from, { ...place, record, data: body.data })
}

/** A device of the person’s hands on words of one that it knows before this computer does. */
async function readWriter(n: FeatureState, handle: string) {
  const friend = heldFriend(n, handle)
  if (friend) await bringUpToDate(n, friend)
  else await serial(n, () => refetch(n))
}

/**
 * Nobody writes to a member who was taken off while their devices were off, so they can’t know. They
 * get the changes that they lack, up to that one, as if they had asked.
 */
function tellOfRemoval(n: FeatureState, from: Sender, { to, device, group }: MessageRecord) {
  if (from.own || from.device.id !== device || !group) return
  void background(n, 'telling a former member', () =>
    n.on.groupFrame(from, { group: to, ask: group.seq + 1 }),
  )
}

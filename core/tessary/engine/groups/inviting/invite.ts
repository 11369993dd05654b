import { ANSWER_BYTES, missing } from '#packages/contracts'
import { isAdmin, isFrozen, memberOf } from '#packages/contracts/tessary-crypto.ts'
import { personOf } from '../../device/records.ts'
import { changed, log } from '../../device/told.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import { bringTogether } from '../making/together.ts'
import { groupOf, headOfGroup, writeGroup } from '../records.ts'
import { refusedBy } from '../says.ts'
import { stateOf } from '../state.ts'
import { groupTitle } from '../title.ts'
import { friendToAsk } from './asked-friend.ts'
import { sendPending, triesAreOver } from './pending.ts'

/**
 * Asks friends into a group. Nothing is signed: each becomes a member once they press Join. `quiet`
 * is for a group that was only just made. Only to be called within `serially`.
 */
export function invite(
  n: FeatureState,
  id: string,
  handles: readonly string[],
  { quiet = false } = {},
) {
  const group = groupOf(n, id)
  const head = headOfGroup(group)
  const me = personOf(n)?.handle ?? ''
  if (!head || stateOf(n, group) !== 'in') throw missing('There is no such group.')
  const refuse = (why: string) => refusedBy(why, groupTitle(n, head))
  if (isFrozen(head)) throw refuse('every admin is gone: only leaving')
  if (!isAdmin(head, me)) throw refuse('only an admin changes who is in it')
  // An invite brings all of it in one frame.
  if (JSON.stringify(group.changes).length > ANSWER_BYTES) throw refuse('its record is full')

  for (const handle of handles) {
    const friend = friendToAsk(n, handle)
    if (memberOf(head, handle)) continue
    noteAsked(n, id, handle)
    for (const device of friend.head.devices) triesAreOver(n, device.id)
    sendPending(n, friend)
  }

  const count = handles.length === 1 ? 'one friend was' : `${handles.length} friends were`
  if (quiet) {
    log(n, `${count} asked into the new group`)
  } else if (handles.length > 0) {
    bringTogether(n, id, head.members.find(({ handle }) => handle !== me)?.handle)
    log(n, `${count} asked into a group`)
  }
  changed(n)
}

function noteAsked(n: FeatureState, id: string, handle: string) {
  const group = groupOf(n, id)
  const askedFriends = group.asked ?? []
  if (askedFriends.some((friend) => friend.handle === handle)) return
  writeGroup(n, { ...group, asked: [...askedFriends, { handle, at: n.sw.now() }] })
}

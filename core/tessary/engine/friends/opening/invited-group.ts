import { messageOf } from '#packages/contracts'
import { log } from '../../device/told.ts'
import { perState } from '../../per-state.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import { invitesOf, putInvite } from '../invites/records.ts'
import { heldFriend } from '../records.ts'

/** One at a time: two who accept at once come into one new group. */
const turns = perState(() => ({ last: Promise.resolve<unknown>(undefined) }))

/** Puts somebody who accepted an invite into its group; gives the group’s id. */
export function intoInvitedGroup(
  n: FeatureState,
  invite: string,
  handle: string,
): Promise<string | undefined> {
  const turn = turns(n).last.then(() => join(n, invite, handle))
  turns(n).last = turn
  return turn
}

/** It never fails: they are friends without the group, too. */
async function join(n: FeatureState, invite: string, handle: string): Promise<string | undefined> {
  const given = () => invitesOf(n).find(({ id }) => id === invite)
  try {
    const group = given()?.group
    const friend = heldFriend(n, handle)
    if (!group || friend?.state !== 'pinned') return undefined
    const id = await n.on.intoGroup(group, friend)
    n.closed.throwIfAborted()
    const now = given()
    if (id && now?.group && now.group.id !== id) {
      putInvite(n, { ...now, group: { ...now.group, id } })
    }
    return id
  } catch (error) {
    const why = messageOf(error) || 'unknown'
    log(n, `someone who accepted an invite couldn’t be added to its group: ${why}`)
    return undefined
  }
}

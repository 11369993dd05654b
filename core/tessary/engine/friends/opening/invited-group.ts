import { inTurn, messageOf } from '#packages/contracts'
import { log } from '../../device/told.ts'
import { perState } from '../../per-state.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import { invitesOf, putInvite } from '../invites/records.ts'
import { heldFriend } from '../records.ts'

/** One at a time: two who accept at once come into one new group. */
const joinInTurn = perState(inTurn)

/** Puts somebody who accepted an invite into its group; gives the group’s id. */
export function intoInvitedGroup(
  n: FeatureState,
  invite: string,
  handle: string,
): Promise<string | undefined> {
  return joinInTurn(n)(() => joinGroup(n, invite, handle))
}

/** It never fails: they are friends without the group, too. */
async function joinGroup(
  n: FeatureState,
  invite: string,
  handle: string,
): Promise<string | undefined> {
  const currentInvite = () => invitesOf(n).find(({ id }) => id === invite)
  try {
    const group = currentInvite()?.group
    const friend = heldFriend(n, handle)
    if (!group || friend?.state !== 'pinned') return undefined
    const id = await n.on.intoGroup(group, friend)
    n.closed.throwIfAborted()
    const latest = currentInvite()
    if (id && latest?.group && latest.group.id !== id) {
      putInvite(n, { ...latest, group: { ...latest.group, id } })
    }
    return id
  } catch (error) {
    const why = messageOf(error) || 'unknown'
    log(n, `someone who accepted an invite couldn’t be added to its group: ${why}`)
    return undefined
  }
}

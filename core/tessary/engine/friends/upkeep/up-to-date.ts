import type { ChainLink } from '#packages/contracts/tessary-crypto.ts'
import { changed, log } from '../../device/told.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import type { Friend } from '../../types/friends.ts'
import { letGoAnswers } from '../answers/owe.ts'
import { heldFriend, putFriend } from '../records.ts'
import { type Fresh, fresh } from './fresh.ts'
import { leftNow } from './left.ts'

/** Reads a person’s list again and keeps what came of it; gives their record as it is then. */
export async function bringUpToDate(n: FeatureState, known: Friend): Promise<Friend | undefined> {
  const { handle, root, head } = known
  const read = await fresh(n, handle, root, head)
  const friend = heldFriend(n, handle)
  if (!friend || friend.root !== root || friend.state === 'ended') return undefined
  if (read) keepRead(n, friend, read)
  const latest = heldFriend(n, handle)
  return latest?.state === 'ended' ? undefined : latest
}

function keepRead(n: FeatureState, friend: Friend, read: Fresh) {
  const { handle, root, head: held } = friend
  if ('left' in read) return leftNow(n, handle, root, read.left, read.link)

  const { fork, ...whole } = friend
  if ('why' in read) {
    if (read.why === fork) return
    putFriend(n, { ...friend, fork: read.why })
    log(n, `a friend’s list on the server was refused: ${read.why}`)
  } else if (read.head.seq > held.seq) {
    putFriend(n, { ...whole, head: read.head })
    letGoOfLeft(n, held, read.head)
    log(n, `a friend’s list is at v${read.head.seq}`)
  } else if (fork) {
    putFriend(n, whole)
  } else {
    return
  }
  changed(n)
}

/** A device that left its person’s list may be in other hands: nothing waits for it any more. */
function letGoOfLeft(n: FeatureState, before: ChainLink, after: ChainLink) {
  const stayingIds = new Set(after.devices.map(({ id }) => id))
  const removedIds = before.devices.map(({ id }) => id).filter((id) => !stayingIds.has(id))
  if (removedIds.length === 0) return
  for (const id of removedIds) n.friendsOn.delete(id)
  letGoAnswers(n, removedIds)
  n.on.letGoCopies(removedIds)
}

import type { FeatureState } from '../types/feature-state.ts'
import type { Friend, Invite } from '../types/friends.ts'
import { beganAt, setGone } from './gone.ts'
import { invitesOf, writeInvites } from './invites/records.ts'
import { friendsOf, writeFriends } from './records.ts'

/**
 * Takes a friend out here, with their chat, and notes it for the person’s other computers; `at` is
 * when the person did so, when that was on another one. It tells the friend nothing.
 */
export function takeOut(
  n: FeatureState,
  friend: Friend,
  word: 'undone' | 'removed',
  at = n.sw.now(),
) {
  goneFromInvites(n, friend, word)
  setGone(n, { handle: friend.handle, root: friend.root, at, of: beganAt(friend) })
  writeFriends(
    n,
    friendsOf(n).filter(({ handle }) => handle !== friend.handle),
  )
  for (const { id } of friend.head.devices) n.friendsOn.delete(id)
  n.on.dropChat(friend.handle)
  n.on.revouch()
}

/** Whoever accepts the same invite again is answered with the word. */
function goneFromInvites(n: FeatureState, { handle, root }: Friend, word: 'undone' | 'removed') {
  const isTheirs = (entry: Invite['by'][number]) =>
    entry.handle === handle && (entry.root ?? root) === root && !entry.gone
  const invites = invitesOf(n)
  if (!invites.some(({ by }) => by.some(isTheirs))) return
  const marked = invites.map((invite) => ({
    ...invite,
    by: invite.by.map((entry) => (isTheirs(entry) ? { ...entry, root, gone: word } : entry)),
  }))
  writeInvites(n, marked)
}

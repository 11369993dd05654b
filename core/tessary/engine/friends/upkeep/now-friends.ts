import { changed } from '../../device/told.ts'
import { reconcile } from '../../link/reconcile.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import type { Friend } from '../../types/friends.ts'
import { dropKnocks } from '../knocks/records.ts'
import { memberSettled } from '../members/records.ts'
import { greetFriend } from './greet-friend.ts'

/** Somebody was pinned as the person’s own friend: what follows from it everywhere. */
export function nowFriends(n: FeatureState, friend: Friend) {
  memberSettled(n, friend.handle)
  dropKnocks(n, friend.handle)
  // Groups may list their handle with another key.
  n.on.revouch()
  greetFriend(n, friend)
  reconcile(n)
  changed(n)
}

import { present } from '#packages/contracts'
import { log } from '../../device/told.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import type { Friend, Knock } from '../../types/friends.ts'
import { putFriend } from '../records.ts'
import { nowFriends } from '../upkeep/now-friends.ts'

/** Both saw the same keys: the other’s list is pinned. Their side does the same by itself. */
export function befriend(n: FeatureState, { handle, root, head, name, like, key }: Knock) {
  const at = n.sw.now()
  const friend: Friend = {
    handle,
    root,
    head,
    how: 'knock',
    since: at,
    state: 'pinned',
    compare: { mine: 'same', theirs: 'same', at, ...present({ key }) },
    ...present({ name, like }),
  }
  putFriend(n, friend)
  log(n, 'both compared keys after a knock: a friend’s list is pinned')
  nowFriends(n, friend)
}

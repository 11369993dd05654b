import { blocked } from '#packages/contracts'
import { changed, log } from '../device/told.ts'
import { reconcile } from '../link/reconcile.ts'
import type { FeatureState } from '../types/feature-state.ts'
import { oweAll } from './answers/owe.ts'
import { sealable } from './devices.ts'
import { friendOf } from './records.ts'
import { takeOut } from './take-out.ts'

/** Takes back the pin of somebody who accepted this person’s invite. */
export function undoFriend(n: FeatureState, handle: string) {
  const { how, state } = friendOf(n, handle)
  if (how !== 'made' || state === 'ended') {
    throw blocked(
      'Only a pin from your own invite is undone.',
      'Remove them from their chat’s ⋯ instead.',
    )
  }
  part(n, handle, 'undone', 'a friend’s pin was taken back')
}

export function removeFriend(n: FeatureState, handle: string) {
  part(n, handle, 'removed', 'a friend was removed')
}

function part(n: FeatureState, handle: string, said: 'undone' | 'removed', line: string) {
  const friend = friendOf(n, handle)
  // An answer stays owed, though they are no friend any more.
  if (friend.state !== 'ended') oweAll(n, sealable(friend.head), { said })
  takeOut(n, friend, said)
  log(n, line)
  reconcile(n)
  changed(n)
}

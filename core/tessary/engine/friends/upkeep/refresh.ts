import { linkHash } from '#packages/contracts/tessary-crypto.ts'
import { background } from '../../background.ts'
import { perState } from '../../per-state.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import { heldFriend, heldOf } from '../records.ts'
import { bringUpToDate } from './up-to-date.ts'

const reading = perState(() => new Set<string>())

/** Reads one friend’s list again by itself, once at a time. */
export function refreshOne(n: FeatureState, handle: string) {
  const friend = heldFriend(n, handle)
  if (!friend || reading(n).has(handle)) return
  reading(n).add(handle)
  void background(n, 'reading a friend’s list again', async () => {
    try {
      await bringUpToDate(n, friend)
    } finally {
      reading(n).delete(handle)
    }
  })
}

/** Whether somebody’s list, read again, is at that link: theirs is a device not known here yet. */
export async function friendsHold(n: FeatureState, head: string): Promise<boolean> {
  for (const friend of heldOf(n)) {
    const now = await bringUpToDate(n, friend)
    if (now && linkHash(now.head) === head) return true
  }
  return false
}

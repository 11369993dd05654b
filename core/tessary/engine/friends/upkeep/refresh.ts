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

/** How much longer than a look at all lists that found nothing the pause after it is. */
const PAUSE = 10

const lastLook = perState(() => ({ pauseUntil: 0 }))

/** Whether all lists may be read for somebody unknown: any stranger can name a link. */
export function mayLook(n: FeatureState): boolean {
  return n.sw.now() >= lastLook(n).pauseUntil
}

/** Whether somebody’s list, read again, is at that link: theirs is a device not known here yet. */
export async function friendsHold(n: FeatureState, head: string): Promise<boolean> {
  const began = n.sw.now()
  for (const friend of heldOf(n)) {
    const latest = await bringUpToDate(n, friend)
    if (latest && linkHash(latest.head) === head) return true
  }
  const ended = n.sw.now()
  lastLook(n).pauseUntil = ended + (ended - began) * PAUSE
  return false
}

import { linkHash } from '#packages/contracts/tessary-crypto.ts'
import { background } from '../../background.ts'
import { perState } from '../../per-state.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import { heldFriend, heldOf } from '../records.ts'
import { bringUpToDate } from './up-to-date.ts'

/** How much longer than a reading that brought nothing the pause after it is. */
const PAUSE = 10

/** By handle: a reading that goes on, or until when there is a pause after one. */
const readings = perState(() => new Map<string, number>())

/** Reads one friend’s list again by itself, once at a time. */
export function refreshOne(n: FeatureState, handle: string) {
  const friend = heldFriend(n, handle)
  if (!friend || n.sw.now() < (readings(n).get(handle) ?? 0)) return
  readings(n).set(handle, Number.POSITIVE_INFINITY)
  const began = n.sw.now()
  void background(n, 'reading a friend’s list again', async () => {
    let isNews = false
    try {
      const latest = await bringUpToDate(n, friend)
      isNews = latest?.head.seq !== friend.head.seq
    } finally {
      // A frame can name any link, and a list have thousands.
      const ended = n.sw.now()
      if (isNews) readings(n).delete(handle)
      else readings(n).set(handle, ended + (ended - began) * PAUSE)
    }
  })
}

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

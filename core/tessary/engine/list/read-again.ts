import { linkHash } from '#packages/contracts/tessary-crypto.ts'
import { background } from '../background.ts'
import { chainOf, deviceOf, personOf } from '../device/records.ts'
import { changed, log } from '../device/told.ts'
import { perState } from '../per-state.ts'
import type { FeatureState } from '../types/feature-state.ts'
import { refetch } from './refetch.ts'
import { serial } from './serial.ts'

/** The heads that were read for already, so that each costs one reading. */
const reading = perState(() => ({ tried: new Set<string>(), busy: false }))

/** Takes the head that a frame of an own device named; one that isn’t held is read once. */
export function headSeen(n: FeatureState, head: string | undefined) {
  if (!head || chainOf(n).length === 0 || holdsHead(n, head)) return
  n.heads.differ++
  if (!n.heads.seen.has(head)) {
    n.heads.seen.add(head)
    log(n, 'a device carried a list this Mac doesn’t hold')
  }
  changed(n)
  void background(n, 'reading the list again', () => readAgainFor(n, head))
}

/**
 * Whether a list with that head is held after at most one reading. `others` looks at other people’s
 * lists when it isn’t this home’s.
 */
export async function readAgainFor(
  n: FeatureState,
  head: string,
  others?: () => Promise<boolean>,
): Promise<boolean> {
  if (holdsHead(n, head)) return true
  const state = reading(n)
  if (state.busy || state.tried.has(head)) return false
  state.tried.add(head)
  state.busy = true
  try {
    if (personOf(n) && deviceOf(n) && chainOf(n).length > 0) {
      const read = await serial(n, () => refetch(n)).catch(() => undefined)
      if (holdsHead(n, head)) return true
      // The relay gave no answer: else a new device would stay unknown until the next connect.
      if (!read && !n.fork) state.tried.delete(head)
    }
    return (await others?.().catch(() => false)) ?? false
  } finally {
    state.busy = false
  }
}

/** The handle is forgotten, and with it all that was read for. */
export function forgetHeads(n: FeatureState) {
  n.fork = undefined
  n.heads = { differ: 0, seen: new Set() }
  reading(n).tried.clear()
}

/** Frames name the newest link: it is looked at first. */
function holdsHead(n: FeatureState, head: string): boolean {
  return chainOf(n).findLast((link) => linkHash(link) === head) !== undefined
}

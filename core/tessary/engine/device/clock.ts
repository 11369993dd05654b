import { ROUTE_WINDOW_MS } from '#packages/contracts'
import { perState } from '../per-state.ts'
import type { FeatureState } from '../types/feature-state.ts'

/** How far this computer’s wall clock is ahead of the relay’s, in milliseconds. */
const ahead = perState(() => ({ ms: 0 }))

/** Takes the `Date` header of an answer of the relay. */
export function heardClock(n: FeatureState, date: string | null) {
  const theirs = Date.parse(date ?? '')
  if (Number.isFinite(theirs)) ahead(n).ms = n.sw.wall() - theirs
}

/** By how many minutes the clock is wrong, when the relay refuses what this device signs for it. */
export function clockWarning(n: FeatureState): { minutes: number } | undefined {
  const { ms } = ahead(n)
  return Math.abs(ms) > ROUTE_WINDOW_MS ? { minutes: Math.round(ms / 60_000) } : undefined
}

import type { AppSignals } from '#packages/engine'

/** The follows’ share of the rail: looks at work, and what the person hasn’t seen yet. */
export function followSignals(): AppSignals | undefined {
  return undefined
}

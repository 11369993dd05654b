import { notBuilt } from '../not-built.ts'
import type { Tier } from '../types/model.ts'

/** Runware’s ids of the makers that the account lacks; empty once it is another account. */
export function missingNow(): string[] {
  return notBuilt('missingNow')
}

export function markMissing(air: string) {
  notBuilt('markMissing', air)
}

/** It made a model, so the account has it. */
export function markServed(air: string) {
  notBuilt('markServed', air)
}

/** The tier pressed last in the window. */
export function lastTier(): Tier {
  return notBuilt('lastTier')
}

export function rememberTier(tier: Tier) {
  notBuilt('rememberTier', tier)
}

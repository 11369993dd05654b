import { createHash } from 'node:crypto'
import { threed } from '../models/threed.ts'
import type { Tier } from '../types/model.ts'
import { TIER_NAME } from './words.ts'

/** Runware’s ids of the makers that the account lacks; empty once it is another account. */
export function missingNow(): string[] {
  const missing = threed().state.get<unknown>('missing', [])
  return Array.isArray(missing) ? missing.filter((air) => typeof air === 'string') : []
}

export function markMissing(air: string) {
  const missing = missingNow()
  if (!missing.includes(air)) threed().state.set('missing', [...missing, air])
}

/** It made a model, so the account has it. */
export function markServed(air: string) {
  const missing = missingNow()
  if (missing.includes(air)) {
    const others = missing.filter((one) => one !== air)
    threed().state.set('missing', others)
  }
}

/** Another key may be another account, which may have what the last one lacked. */
export function noteAccount(key: string) {
  const { state } = threed()
  const account = createHash('sha256').update(key).digest('hex').slice(0, 16)
  if (state.get('account', '') === account) return
  state.set('account', account)
  if (missingNow().length > 0) state.set('missing', [])
}

/** The tier pressed last in the window. */
export function lastTier(): Tier {
  const tier = threed().state.get<unknown>('tier', 'quick')
  return isTier(tier) ? tier : 'quick'
}

export function rememberTier(tier: Tier) {
  threed().state.set('tier', tier)
}

function isTier(value: unknown): value is Tier {
  return typeof value === 'string' && Object.hasOwn(TIER_NAME, value)
}

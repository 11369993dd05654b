import { TessaryError } from '#packages/contracts'
import { loadKeys } from '../models/keys.ts'
import { estimate } from '../prices/estimate.ts'
import type { MakingAsk } from '../types/ask.ts'
import { prepare } from './prepare.ts'

/**
 * The price in US dollars alone; null when it can’t be worked out. It is asked before every call, so
 * it reads no balance, and it needs nothing of the call’s context.
 */
export async function priceOf(ask: MakingAsk): Promise<number | null> {
  await loadKeys()
  try {
    const { model, task, params, facts } = await prepare(ask, { quick: true })
    return estimate(model, task.id, params, facts).cost
  } catch (error) {
    // The call itself says why it can’t be made.
    if (error instanceof TessaryError) return null
    throw error
  }
}

import { notBuilt } from '../../state/not-built.ts'
import type { MakingAsk } from '../types/ask.ts'

/**
 * The price in US dollars alone; null when it can’t be worked out. It is asked before every call, so
 * it reads no balance, and it needs nothing of the call’s context.
 */
export async function priceOf(ask: MakingAsk): Promise<number | null> {
  return notBuilt('pricing', ask)
}

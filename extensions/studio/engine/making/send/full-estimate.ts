import { notBuilt } from '../../state/not-built.ts'
import type { PreparedRequest, PriceCard } from '../types/ask.ts'

/** The price card: what it costs, what is left, and why it can’t be sent. */
export async function fullEstimate(prepared: PreparedRequest): Promise<PriceCard> {
  return notBuilt('pricing', prepared)
}

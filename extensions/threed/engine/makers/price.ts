import { notBuilt } from '../not-built.ts'
import type { MakeAsk, MakePrice } from '../types/makers.ts'

/** What a make costs by today’s plan. What stops it is said in `refusal`, never thrown. */
export async function priceOf(ask: MakeAsk): Promise<MakePrice> {
  return notBuilt('priceOf', ask)
}

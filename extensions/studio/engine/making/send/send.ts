import type { FunctionContext } from '#packages/contracts'
import { notBuilt } from '../../state/not-built.ts'
import type { MakingAsk, SentRequest } from '../types/ask.ts'

/** Prices an ask, asks the person where nobody pressed, and has it made. Throws every refusal. */
export async function send(ask: MakingAsk, ctx: FunctionContext): Promise<SentRequest> {
  return notBuilt('making', ask, ctx)
}

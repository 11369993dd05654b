import type { FunctionResult } from '#packages/contracts'
import { notBuilt } from '../not-built.ts'
import type { AskingCall, GrantTarget } from '../types/asks.ts'

/**
 * Asks the person, once a thread, whether an agent may use a tool or write in Documents. Undefined lets
 * the call go on; else it answers what this gives. `first`: the line or path that the question quotes.
 */
export async function grant(
  ctx: AskingCall,
  target: GrantTarget,
  first?: string,
): Promise<FunctionResult | undefined> {
  return notBuilt('the person’s yes to a tool', ctx, target, first)
}

import type { FunctionContext, FunctionResult } from '#packages/contracts'
import { notHereYet } from '../not-here-yet.ts'

/** The work of `settings.spending`. */
export async function spendingPress(
  _input: { action: string; amount?: unknown },
  _ctx: FunctionContext,
): Promise<FunctionResult> {
  return notHereYet('spendingPress')
}

import type { FunctionResult } from '#packages/contracts'

/** What a message answers that the turn at work was told. */
export function steeredCard(open: string, data: Record<string, unknown>): FunctionResult {
  return {
    summary: 'Said to the turn at work: it reads this after its current step',
    open,
    data: { ...data, steered: true },
  }
}

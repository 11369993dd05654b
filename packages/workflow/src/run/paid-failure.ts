import { messageOf } from '#packages/contracts'

/** What a call to a model throws that was paid for all the same: its answer broke off or didn’t fit. */
export class PaidFailure extends Error {
  /** US dollars. */
  cost: number

  constructor(why: unknown, cost: number) {
    super(messageOf(why))
    this.cost = cost
  }
}

export function paidFor(failure: unknown): number {
  return failure instanceof PaidFailure ? failure.cost : 0
}

import type { By } from '#packages/contracts'
import { workerOf } from '../calls/who.ts'

/** The US dollars of one turn; undefined when it is free, on a plan, or can’t be told. */
export function turnCost(by?: By): number | undefined {
  return workerOf(by).estimate || undefined
}

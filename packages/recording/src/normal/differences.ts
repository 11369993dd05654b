import { notBuilt } from '../not-built.ts'
import type { Difference } from '../types/index.ts'

/** None when both are the same. */
export function differences(recorded: unknown, now: unknown): Difference[] {
  return notBuilt('differences', recorded, now)
}

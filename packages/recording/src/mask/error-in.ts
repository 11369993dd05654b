import { notBuilt } from '../not-built.ts'
import type { Mask } from '../types/index.ts'

/** What was thrown, its message in demo values. */
export function errorIn(thrown: unknown, mask: Mask): unknown {
  return notBuilt('errorIn', thrown, mask)
}

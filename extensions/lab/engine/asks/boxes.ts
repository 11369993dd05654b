import { notBuilt } from '../not-built.ts'
import type { Box, CheckedBox } from '../types/asks.ts'

/** Checks an agent’s box, and adds what its calls will cost and what was spent so far. */
export function boxOf(experiment: string, box: Box): CheckedBox {
  return notBuilt('boxes', experiment, box)
}

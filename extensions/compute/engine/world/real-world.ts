import { notBuilt } from '../state/not-built.ts'
import type { ComputeWorld } from '../types/world.ts'

/** The world as it is: the person’s devices are reached through the engine’s own routes, as a press. */
export function realWorld(): ComputeWorld {
  return notBuilt('realWorld')
}

import type { Engine } from '#packages/engine'
import { notBuilt } from '../not-built.ts'

/** Lets every paid provider spend so many dollars more this month. Answers with their new limits. */
export function holdTo(left: number, models: Engine['models']): Record<string, number> {
  return notBuilt('holdTo', left, models)
}

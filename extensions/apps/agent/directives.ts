import { notBuilt } from '../engine/not-built.ts'
import type { MakerState } from '../engine/types/maker.ts'

/** What the agent is told of its work before the person’s words. */
export function directives(state: MakerState): string {
  return notBuilt('directives', state)
}

import { notBuilt } from '../engine/not-built.ts'
import type { ExperimentState } from '../engine/types/turns.ts'

/** What the Lab’s agent is told as a turn begins. */
export function directives(state: ExperimentState): string {
  return notBuilt('the agent’s directives', state)
}

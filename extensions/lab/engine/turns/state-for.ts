import type { RunnerKind } from '#packages/agent'
import { notBuilt } from '../not-built.ts'
import type { ExperimentState } from '../types/turns.ts'

/** What the agent is told of its experiment, within the room that its directives leave. */
export function stateFor(experiment: string, runner: RunnerKind): ExperimentState {
  return notBuilt('an experiment’s state', experiment, runner)
}

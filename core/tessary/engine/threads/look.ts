import type { Ask, Run } from '#packages/contracts'
import type { Session } from '#packages/sessions'
import type { FeatureState } from '../types/feature-state.ts'

/** What one answer reads of sessions, runs and asks. Each is read once. */
export interface Look {
  session(id: string): Session | undefined
  runOf(id: string | undefined): Run | undefined
  /** The id of the thread that a run belongs to. */
  threadOfRun(run: Run): string | undefined
  threadOfAsk(ask: Ask): string | undefined
  /** The newest waiting ask of each thread. */
  waiting(): ReadonlyMap<string, Ask>
  /** The newest open run of each thread. */
  working(): ReadonlyMap<string, Run>
  /** The run that a thread is about. */
  mainRun(session: Session): Run | undefined
  /** A chat’s runs, one for each exchange, the oldest first. */
  chatRuns(id: string): Run[]
}

export function lookAt(_n: FeatureState): Look {
  throw new Error('not here yet')
}

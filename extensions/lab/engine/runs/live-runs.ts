import { notBuilt } from '../state/not-built.ts'
import type { RunEvent, RunRecord, StopWhy } from '../types/runs.ts'

/** Hears an experiment’s runs until the answer is called. */
export function hear(experiment: string, listener: (event: RunEvent) => void): () => void {
  return notBuilt('hear', experiment, listener)
}

/** What a run that goes on has printed and told. */
export function soFar(
  experiment: string,
  n: number,
): Pick<RunRecord, 'metrics' | 'out'> | undefined {
  return notBuilt('soFar', experiment, n)
}

/** False when it doesn’t go on. A program has ended when this answers, the engine’s own work soon will. */
export async function stopRun(experiment: string, n: number): Promise<boolean> {
  return notBuilt('stopRun', experiment, n)
}

/** Ends all programs and writes their records at once, as nobody waits for promises at a quit. */
export function stopAllNow(why: StopWhy = 'quit') {
  return notBuilt('stopAllNow', why)
}

/** The numbers of the runs that a turn’s stop stops: all but pulls. */
export function turnRuns(experiment: string): number[] {
  return notBuilt('turnRuns', experiment)
}

/** Whether any run goes on. */
export function benchBusy(): boolean {
  return notBuilt('benchBusy')
}

import { notBuilt } from '../state/not-built.ts'
import type { WentBack } from '../types/runs.ts'

/** Puts an experiment’s place back as it was after a run. Throws 409 while a run goes on. */
export async function goBack(experiment: string, n: number): Promise<WentBack> {
  return notBuilt('goBack', experiment, n)
}

import { notBuilt } from '../../state/not-built.ts'
import type { GridTask } from '../types/grid.ts'
import type { ModelEntry } from '../types/model.ts'
import type { RunFacts, RunParams } from '../types/prices.ts'

/** The run whose price is shown before anything is attached, and its words: "5 s · 720p · sound". */
export function defaultRun(
  entry: ModelEntry,
  task: GridTask,
): { params: RunParams; facts: RunFacts; label: string } {
  return notBuilt('usual runs', entry, task)
}

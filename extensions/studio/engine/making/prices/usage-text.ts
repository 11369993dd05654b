import { notBuilt } from '../../state/not-built.ts'
import type { GridTask } from '../types/grid.ts'
import type { RunParams } from '../types/prices.ts'

/** What a run used, in words: "5s · 720p · sound". */
export function usageText(
  task: GridTask,
  params: RunParams,
  outputs: number,
  tokens?: number,
): string {
  return notBuilt('usage words', task, params, outputs, tokens)
}

import { notBuilt } from '../../state/not-built.ts'
import type { RunShape } from '../types/ask.ts'
import type { InputProblem, MediaItem, TaskId } from '../types/grid.ts'
import type { ModelEntry } from '../types/model.ts'
import type { RunParams } from '../types/prices.ts'

/** Throws a `RequestError` for the first thing that doesn’t fit. */
export function validate(
  entry: ModelEntry,
  task: TaskId,
  params: RunParams,
  shape: RunShape,
): void {
  notBuilt('checking requests', entry, task, params, shape)
}

/** What is wrong with the attachments, as the task sees them. */
export function inputProblems(
  entry: ModelEntry,
  task: TaskId,
  items: readonly MediaItem[],
): InputProblem[] {
  return notBuilt('checking requests', entry, task, items)
}

import { notBuilt } from '../../state/not-built.ts'
import type { InputProblem, MediaItem, TaskId, VideoMode } from '../types/grid.ts'
import type { ModelEntry } from '../types/model.ts'

/** What is wrong with a set of attachments, in the order in which it was noticed. */
export function checkInputs(
  { name, accepts, makes }: Pick<ModelEntry, 'name' | 'accepts' | 'makes'>,
  items: readonly MediaItem[],
  modes: readonly VideoMode[] = [],
  task?: TaskId,
): InputProblem[] {
  return notBuilt('checking attachments', name, accepts, makes, items, modes, task)
}

import { notBuilt } from '../../state/not-built.ts'
import type { MediaItem, TaskId, VideoMode } from '../types/grid.ts'
import type { Accept } from '../types/model.ts'
import type { InputRole } from '../types/records.ts'

/** A role for each attachment, in their order, that one of the modes takes where that can be. */
export function assignRoles(
  accepts: readonly Accept[],
  task: TaskId,
  items: readonly MediaItem[],
  modes: readonly VideoMode[] = [],
): (InputRole | undefined)[] {
  return notBuilt('roles', accepts, task, items, modes)
}

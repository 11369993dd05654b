import { notBuilt } from '../../state/not-built.ts'
import type { MediaItem, TaskId } from '../types/grid.ts'
import type { ModelEntry } from '../types/model.ts'
import type { RunFacts, RunParams } from '../types/prices.ts'
import type { InputRole } from '../types/records.ts'

/** The resolution that a picture run asks for. */
export function imageResolution(
  entry: ModelEntry,
  task: TaskId,
  params: RunParams,
): string | undefined {
  return notBuilt('picture sizes', entry, task, params)
}

/** How many photos go in. */
export function refsFor(entry: ModelEntry, task: TaskId, facts: RunFacts): number {
  return notBuilt('inputs of a run', entry, task, facts)
}

/** The roles of the photos and of the clips, in the order of the facts. */
export function factRoles(
  entry: ModelEntry,
  task: TaskId,
  facts: RunFacts,
): { images: (InputRole | undefined)[]; videos: (InputRole | undefined)[] } {
  return notBuilt('inputs of a run', entry, task, facts)
}

/** The same as what video modes are matched with. */
export function factItems(entry: ModelEntry, task: TaskId, facts: RunFacts): MediaItem[] {
  return notBuilt('inputs of a run', entry, task, facts)
}

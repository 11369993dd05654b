import { notBuilt } from '../../state/not-built.ts'
import type { PriceStatus } from '../types/catalogue.ts'
import type { MakingPart, TaskId } from '../types/grid.ts'
import type { ModelEntry } from '../types/model.ts'

/** How far a model’s price can be trusted. */
export function statusOf(
  entry: ModelEntry,
  task: TaskId,
): { status: PriceStatus; note: string | null } {
  return notBuilt('price checks', entry, task)
}

/** What it takes for a part of the video maker, in words. */
export function modesOf(part: MakingPart, entry: ModelEntry): string[] {
  return notBuilt('video modes', part, entry)
}

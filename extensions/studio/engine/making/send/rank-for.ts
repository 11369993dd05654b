import { notBuilt } from '../../state/not-built.ts'
import type { MakingPart, TaskId } from '../types/grid.ts'
import type { ModelEntry } from '../types/model.ts'
import type { OutputKind } from '../types/records.ts'

export interface RankedModel {
  model: ModelEntry
  task: TaskId
  /** Studio’s pick for the task. */
  pick: boolean
  /** Of its usual run. */
  cost: number | null
}

/** The models that do a part, in the order in which every list shows them. */
export function rankFor(
  part: MakingPart,
  models: readonly ModelEntry[],
  kinds: readonly OutputKind[] = [],
): RankedModel[] {
  return notBuilt('choosing models', part, models, kinds)
}

import type { By } from '#packages/contracts'
import { notBuilt } from '../../state/not-built.ts'
import type { ModelChoice } from '../types/ask.ts'
import type { MakingPart } from '../types/grid.ts'
import type { ModelEntry } from '../types/model.ts'
import type { OutputKind } from '../types/records.ts'

/** Who does a part. Throws 400 for a model that can’t, 403 for one that can’t be reached. */
export function choose(
  part: MakingPart,
  kinds: readonly OutputKind[],
  by: By | undefined,
  models: readonly ModelEntry[],
): ModelChoice {
  return notBuilt('choosing models', part, kinds, by, models)
}

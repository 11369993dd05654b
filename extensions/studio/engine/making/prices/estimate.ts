import { notBuilt } from '../../state/not-built.ts'
import type { TaskId } from '../types/grid.ts'
import type { ModelEntry } from '../types/model.ts'
import type { PriceView, RunEstimate, RunFacts, RunParams } from '../types/prices.ts'
import { pricesFor } from './price-view.ts'

/** What a run costs. A price that can’t be worked out is told in `unknown`, never thrown. */
export function estimate(
  entry: ModelEntry,
  task: TaskId,
  params: RunParams,
  facts: RunFacts,
  view: PriceView = pricesFor(entry),
): RunEstimate {
  return notBuilt('estimates', entry, task, params, facts, view)
}

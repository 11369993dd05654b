import { defaultRun } from '../prices/default-run.ts'
import { estimate } from '../prices/estimate.ts'
import { pricesFor } from '../prices/price-view.ts'
import { taskOf } from '../rules/grid.ts'
import type { TaskId } from '../types/grid.ts'
import type { ModelEntry } from '../types/model.ts'
import type { PriceView, RunEstimate } from '../types/prices.ts'

interface UsualPrice {
  view: PriceView
  price: RunEstimate
  /** What such a run is: "5 s · 720p · sound". */
  label: string
}

/** What a model’s usual run of a task costs, by the prices as last read. */
export function usualPrice(entry: ModelEntry, task: TaskId): UsualPrice {
  const { params, facts, label } = defaultRun(entry, taskOf(task))
  const view = pricesFor(entry)
  return { view, price: estimate(entry, task, params, facts, view), label }
}

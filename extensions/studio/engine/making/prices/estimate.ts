import { toMillionth } from '../rules/to-millionth.ts'
import type { TaskId } from '../types/grid.ts'
import type { ModelEntry } from '../types/model.ts'
import type { PriceView, RunEstimate, RunFacts, RunParams } from '../types/prices.ts'
import { chatRule } from './estimates/chat-rule.ts'
import { imageRule } from './estimates/image-rules.ts'
import { Missing } from './estimates/need.ts'
import type { PricedRun, RunPrice } from './estimates/run-price.ts'
import { soundRule } from './estimates/sound-rules.ts'
import { videoRule } from './estimates/video-rules.ts'
import { pricesFor } from './price-view.ts'

/** What a run costs. A price that can’t be worked out is told in `unknown`, never thrown. */
export function estimate(
  entry: ModelEntry,
  task: TaskId,
  params: RunParams,
  facts: RunFacts,
  view: PriceView = pricesFor(entry),
): RunEstimate {
  if (view.problem && view.source === 'live') return withoutPrice(view.problem)
  try {
    const price = ruledPrice({ entry, task, params, facts, view })
    return estimateOf(price, view)
  } catch (error) {
    if (error instanceof Missing) return withoutPrice(error.message)
    throw error
  }
}

function ruledPrice(run: PricedRun): RunPrice {
  const { route, chat } = run.entry
  if (route === 'image') return imageRule(run)
  if (route === 'video') return videoRule(run)
  return route === 'chat' && !chat?.audioOut ? chatRule(run) : soundRule(run)
}

function estimateOf(
  { lines, isMost = false, basis, note, variable }: RunPrice,
  { source, problem }: PriceView,
): RunEstimate {
  const isResearched = source === 'researched'
  const research = "research-date prices (the live snapshot hasn't loaded)"
  return {
    cost: toMillionth(lines.reduce((sum, { amount }) => sum + amount, 0)),
    bound: isMost ? 'max' : 'exact',
    lines: lines.map(({ label, amount }) => ({ label, amount: toMillionth(amount) })),
    basis: isResearched ? [...basis, research] : basis,
    note: note ?? null,
    unknown: isResearched ? problem : null,
    ...(variable && { variable }),
  }
}

function withoutPrice(unknown: string): RunEstimate {
  return { cost: null, bound: 'exact', lines: [], basis: [], note: null, unknown }
}

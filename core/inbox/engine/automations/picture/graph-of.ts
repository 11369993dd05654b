import type { DeclaredEvent } from '#packages/engine'
import type { AutomationModels } from '#packages/models'
import type { GraphPicture } from '#packages/programs'
import { columnsOf, lanesOf } from '#packages/programs'
import type { TriggerEvent, WorkflowGraph } from '#packages/workflow'
import { nodeSteps } from './node-steps.ts'
import { whenSteps } from './when-steps.ts'

/** `models` are those of steps that name none. */
export function graphOf(
  graph: WorkflowGraph,
  whens: TriggerEvent[],
  models: Partial<AutomationModels>,
  events?: Record<string, DeclaredEvent>,
): GraphPicture {
  const starts = whenSteps(whens, events)
  const drafts = [...starts, ...nodeSteps(graph, { whens, steps: starts }, models)]
  const columns = columnsOf(drafts)
  const lanes = lanesOf(drafts, columns, { even: whens.length < 2 })
  const ids = new Set(drafts.map(({ id }) => id))

  return {
    steps: drafts.map(({ needs: _, on: __, ...step }) => ({
      ...step,
      col: columns.get(step.id) ?? 0,
      lane: lanes.get(step.id) ?? 0,
    })),
    joins: drafts.flatMap(({ id, needs }) =>
      needs.filter((need) => ids.has(need)).map((need) => ({ from: need, to: id })),
    ),
  }
}

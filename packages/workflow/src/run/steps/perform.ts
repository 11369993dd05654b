import { usd } from '#packages/contracts'
import type { GraphNode } from '../../graph.ts'
import { COSTS } from '../../language/costs.ts'
import { holdModel } from '../check/hold.ts'
import type { StepEnd } from '../types.ts'
import type { RunUnderWay, Step } from '../under-way.ts'
import { valueAt } from '../values.ts'
import { callStep, codeStep } from './call-step.ts'
import { recallStep, rememberStep } from './memory-steps.ts'
import { modelStep } from './model-step.ts'
import { forYouStep, keepStep, notifyStep, outStep } from './place-steps.ts'
import { scriptStep } from './script-step.ts'

/** Does a step’s work at one item, or holds it back. What it throws fails the step. */
export async function perform(node: GraphNode, step: Step): Promise<StepEnd> {
  const { run, scope } = step
  if (COSTS[node.kind]) checkLimit(run)

  switch (node.kind) {
    case 'llm':
    case 'noul':
    case 'choice':
    case 'score':
    case 'extract':
    case 'summarize':
      if (run.way === 'dry') return { ended: 'held', would: holdModel(step, node) }
      return modelStep(node, step)
    case 'call':
      return callStep(node, step)
    case 'code':
      return codeStep(node, step)
    case 'compute':
      if (!run.code) break
      return run.code.runCompute(
        node.source,
        node.args.map((arg) => valueAt(arg, scope)),
      )
    case 'match':
      if (!run.code) break
      return run.code.runMatch(node, valueAt(node.state, scope))
    case 'run':
      return scriptStep(node, step)
    case 'remember':
      return rememberStep(node, step)
    case 'recall':
      return recallStep(node, step)
    case 'keep':
      return keepStep(node, step)
    case 'notify':
      return notifyStep(node, step)
    case 'foryou':
      return forYouStep(node, step)
    case 'label':
    case 'into':
    case 'field':
    case 'hide':
    case 'needsYou':
    case 'suggest':
    case 'react':
    case 'reply':
      return outStep(node, step)
  }
  // A graph kept by another version of the app may have a kind of step that we don’t know.
  throw new Error(`${(node as GraphNode).kind} can't run here`)
}

/** A dry run spends nothing, so it never gets there. */
function checkLimit({ way, options: { limit }, records }: RunUnderWay): void {
  if (way === 'dry' || limit === undefined || records.cost() < limit) return
  throw new Error(`it did not start: the run spent its limit of ${usd(limit)}`)
}

import { present } from '#packages/contracts'
import type { Engine } from '#packages/engine'
import type { NodeView, ProgramRunResult } from '#packages/workflow'
import type { Language, ProgramRun } from '../types.ts'
import { compiledProgram } from './compiled-program.ts'
import { heldAct } from './held-act.ts'

/** The workflow language and its runs, as the apps that keep programs reach them. */
export function language({ workflow }: Pick<Engine, 'workflow'>): Language {
  return {
    compile: (source, options) => compiledProgram(workflow.compile(source, options)),
    reference: workflow.reference,
    live(run) {
      try {
        return workflow.run.trace(run).nodes.flatMap(liveStep)
      } catch {
        // It has only begun, or is gone.
        return undefined
      }
    },
    run: async (source, options) => ranOf(await workflow.runProgram(source, options)),
  }
}

/** What is said of steps while a run goes on, where its record says more. */
const BRIEFLY: Partial<Record<NodeView['kind'], string>> = {
  run: 'Running a script',
  remember: 'remember',
  recall: 'recall',
}

function liveStep(step: NodeView): NodeView[] {
  if (step.state === 'waiting') return []
  return [{ ...step, does: BRIEFLY[step.kind] ?? step.does }]
}

function ranOf(ran: ProgramRunResult): ProgramRun {
  const { state, reason, result, out, cost, nodes, made, kept, line, told, trace } = ran
  return present<ProgramRun>({
    state,
    reason,
    result,
    out,
    cost,
    held: (ran.held ?? []).map(heldAct),
    nodes,
    made,
    kept: kept.map(({ title, note, open }) => present({ title, note, open })),
    line,
    told,
    trace,
  })
}

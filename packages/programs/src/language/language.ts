import { oneLine, present, TessaryError } from '#packages/contracts'
import { type Engine, perEngine } from '#packages/engine'
import { platformWords } from '#packages/os'
import type { ProgramRunResult } from '#packages/workflow'
import { setNewest } from '../newest.ts'
import type { Language, ProgramRun } from '../types.ts'
import { compiledProgram } from './compiled-program.ts'
import { heldAct } from './held-act.ts'
import { liveSteps } from './live-steps.ts'

const MOST_WATCHED = 50

/** The runs that screens follow: their steps so far, and how many lines of their traces told them. */
const watched = perEngine(
  () => new Map<string, { steps: ReturnType<typeof liveSteps>; heard: number }>(),
)

/** The workflow language and its runs, as the apps that keep programs reach them. */
export function language({ workflow, registry }: Pick<Engine, 'workflow' | 'registry'>): Language {
  const says = (name: string) => {
    const fn = registry.get(name)
    return fn && oneLine(fn.says)
  }

  function stepsOf(source: string) {
    const compiled = workflow.compile?.(source)
    return liveSteps(compiled?.ok ? compiled.graph : undefined, says)
  }

  function traceFrom(run: string, from: number) {
    try {
      return workflow.run?.(run, from).trace
    } catch {
      // It has only begun, or is gone.
      return undefined
    }
  }

  return {
    compile(source, options) {
      if (!workflow.compile) throw notReady()
      return compiledProgram(workflow.compile(source, options))
    },

    reference: () => workflow.reference?.() ?? '',

    live(run, source) {
      const { steps, heard } = watched().get(run) ?? { steps: stepsOf(source), heard: 0 }
      const trace = traceFrom(run, heard)
      if (!trace) return undefined
      steps.tell(trace)
      setNewest(watched(), run, { steps, heard: heard + trace.length }, MOST_WATCHED)
      return steps.views()
    },

    async run(source, options) {
      if (!workflow.runProgram) throw notReady()
      return ranOf(await workflow.runProgram(source, options))
    },
  }
}

function ranOf(ran: ProgramRunResult): ProgramRun {
  const { state, reason, result, out, cost, nodes, made, kept, line, told, trace } = ran
  return present<ProgramRun>({
    state,
    reason,
    result,
    out: out ?? null,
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

function notReady(): TessaryError {
  return new TessaryError(`Automations aren’t ready on this ${platformWords().computer} yet.`, {
    fix: 'Try again after the next update.',
    status: 503,
  })
}

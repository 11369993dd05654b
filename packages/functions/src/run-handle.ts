import { present, type RunHandle, type StepHandle } from '#packages/contracts'
import type { CallRun } from './call.ts'
import { keepPassing } from './call-run.ts'
import type { DispatchDeps } from './types.ts'

/** A run as the work under it reaches it. */
export function runHandle(id: string, { runs }: Pick<DispatchDeps, 'runs'>): RunHandle {
  return {
    id,
    step(text, more) {
      const step = runs.step(id, text, more)
      const mark = (state: 'done' | 'failed' | 'waiting') => (words?: string, fields?: object) => {
        runs.updateStep(step.id, { ...fields, state, ...(words ? { text: words } : {}) })
      }
      return { id: step.id, done: mark('done'), failed: mark('failed'), waiting: mark('waiting') }
    },
    made: (ref) => runs.made(id, ref),
    cost: (dollars) => runs.cost(id, dollars),
    plan() {
      runs.update(id, { plan: true })
    },
    provider(name, model) {
      runs.update(id, present({ provider: name, model }))
    },
    stopped: () => runs.isStopped(id),
  }
}

/**
 * A run for work beside its own: what that costs counts on whoever charged it, and the run goes
 * on naming who does its own.
 */
export function runBeside(id: string, deps: Pick<DispatchDeps, 'runs'>): RunHandle {
  let by: string | undefined
  return {
    ...runHandle(id, deps),
    cost: (dollars) => deps.runs.cost(id, dollars, by),
    plan() {},
    provider(name) {
      by = name
    },
  }
}

/** Nothing is kept of a read that passes on its own, unless it charges something. */
export function passingRun(on: CallRun, deps: Pick<DispatchDeps, 'runs'>): RunHandle {
  const nothing = () => {}
  const step: StepHandle = { id: on.run.id, done: nothing, failed: nothing, waiting: nothing }
  const keptRun = () => (on.kind === 'own' ? runHandle(on.run.id, deps) : undefined)
  return {
    get id() {
      return on.run.id
    },
    step: (text, more) => keptRun()?.step(text, more) ?? step,
    made: (ref) => keptRun()?.made(ref),
    cost(dollars) {
      if (dollars > 0 && !keptRun()) keepPassing(on, deps)
      keptRun()?.cost(dollars)
    },
    plan: () => keptRun()?.plan(),
    provider(name, model) {
      if (!keptRun()) on.run = present({ ...on.run, provider: name, model })
      keptRun()?.provider(name, model)
    },
    stopped: () => keptRun()?.stopped() ?? false,
  }
}

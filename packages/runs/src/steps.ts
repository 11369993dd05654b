import type { Run, RunStep } from '#packages/contracts'
import type { Events } from '#packages/events'
import { makeId, type Store, type Table } from '#packages/store'
import type { Runs } from './types.ts'

interface Needs {
  store: Store
  events: Events
  runOf: (id: string) => Run | undefined
}

/** The lines that the window shows while a run works. */
export function steps(
  table: Table<RunStep>,
  { store, events, runOf }: Needs,
): Pick<Runs, 'step' | 'updateStep' | 'stepsOf' | 'lastStepsOf'> {
  function write(step: RunStep) {
    table.put(step)
    const run = runOf(step.run)
    if (run) events.emit({ kind: 'step', run: run.id, app: run.app })
    return step
  }

  return {
    step: (run, text, fields = {}) =>
      write({
        id: makeId('step'),
        run,
        at: store.now(),
        text,
        ...fields,
        state: fields.state ?? 'doing',
      }),
    updateStep(id, patch) {
      const step = table.get(id)
      if (!step) return undefined
      const { text = step.text, state = step.state } = patch
      return write({ ...step, ...patch, text, state })
    },
    stepsOf: (run) => table.find('run = ?', [run], 'at, rowid', -1),
    lastStepsOf: (run) => table.find('run = ?', [run], 'at desc, rowid desc').reverse(),
  }
}

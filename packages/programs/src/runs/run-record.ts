import { present, type Run, STOPPED_SHORT } from '#packages/contracts'
import type { Engine } from '#packages/engine'
import type { AutomationRun, ProgramRun } from '../types.ts'

/** What a host knows of a run as it begins; it adds fields of its own. */
type Beginning = Pick<
  AutomationRun,
  'automation' | 'revision' | 'check' | 'by' | 'items' | 'working' | 'start'
>

/** The file of a run that begins: nothing has come of it yet. */
export function begunRun<More extends Beginning>({ id, started }: Run, fields: More) {
  return present({
    id,
    started,
    finished: null,
    ms: 0,
    state: 'running' as const,
    cost: 0,
    result: null,
    held: [],
    made: [],
    nodes: [],
    trace: [],
    ...fields,
  })
}

/** The same once the program ended, `ms` later; one that never began is given its reason alone. */
export function endedRun<Begun extends AutomationRun>(
  { runs, store }: Pick<Engine, 'runs' | 'store'>,
  begun: Begun,
  ran: Partial<ProgramRun>,
  ms: number,
): Begun {
  const { state = 'failed', reason, cost = 0, result = null, line } = ran
  const { held = [], made = [], nodes = [], trace = [] } = ran
  return present({
    ...begun,
    finished: store.now(),
    ms: Math.round(ms),
    state,
    cost: Math.max(cost, runs.costOf(begun.id) ?? 0),
    result,
    reason,
    held,
    line,
    made,
    nodes,
    trace,
  })
}

/** Ends the engine’s run as the program ended. */
export function closeRun({ runs }: Pick<Engine, 'runs'>, { id, state, reason }: AutomationRun) {
  if (state === 'stopped' || runs.isStopped(id)) runs.end(id, 'stopped')
  else if (state === 'done') runs.end(id, 'worked')
  else runs.end(id, 'failed', { error: present({ line: STOPPED_SHORT, detail: reason }) })
}

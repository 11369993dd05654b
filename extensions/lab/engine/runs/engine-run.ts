import { present } from '#packages/contracts'
import type { EngineWork, RunBy, RunKind, RunRecord, StartedRun } from '../types/runs.ts'
import { beginRun } from './begin-run.ts'

/** Work of the engine as a run of an experiment, with a number and a record. */
export function engineRun(
  experiment: string,
  kind: RunKind,
  ran: string,
  extra: Partial<RunRecord>,
  by: RunBy,
  work: EngineWork,
): StartedRun {
  return beginRun({ experiment, kind, ran, extra, by }, async (run) => {
    const { ok, error, bytes } = await work(run)
    if (run.signal.aborted) return present({ exit: null, bytes })
    if (error && !ok) run.line(error, true)
    return present({ exit: ok ? 0 : 1, error: ok ? undefined : error, bytes })
  })
}

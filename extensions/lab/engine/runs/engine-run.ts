import { pileFor } from '../places/workspace.ts'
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
  const spec = { experiment, pile: pileFor(experiment), kind, ran, extra, by }
  return beginRun(spec, async (run) => {
    const { ok, error, bytes = 0 } = await work(run)
    if (!ok && error && !run.signal.aborted) run.line(error, true)
    return ok || error === undefined ? { exit: ok ? 0 : 1, bytes } : { exit: 1, error, bytes }
  })
}

import type { Run } from '#packages/contracts'
import { lab } from '../state/lab.ts'
import type { RunRecord } from '../types/runs.ts'
import { askedBy } from './words.ts'

/** Those of the engine’s runs that asked models for this one. */
export function modelCallsOf({ experiment, n }: RunRecord, runs: Run[]): Run[] {
  const words = `, ${askedBy(experiment, n)}`
  return runs.filter(
    (run) => run.app === 'lab' && run.function === 'lab.models' && run.what.endsWith(words),
  )
}

/** US dollars that its model calls have cost. After a crash its record lacks those of the last second. */
export function paidFor(record: RunRecord): number {
  const runs = lab().e.runs.since(record.started, { app: 'lab', limit: -1 })
  const dollars = modelCallsOf(record, runs).reduce((sum, { cost }) => sum + (cost ?? 0), 0)
  return Math.max(record.dollars, Math.round(dollars * 1e8) / 1e8)
}

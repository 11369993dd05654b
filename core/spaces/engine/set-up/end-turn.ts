import { firstSentence, present } from '#packages/contracts'
import type { SpaceAutomation } from '#packages/spaces'
import { recordOf } from '../automations/records.ts'
import { changed, spaces } from '../bound.ts'
import type { TurnAsked, TurnOutcome } from './take-turn.ts'
import { programOf } from './work-of.ts'

/** Ends the task and the run of a turn alike. */
export function endTurn(given: SpaceAutomation, { task, run }: TurnAsked, outcome: TurnOutcome) {
  const { runs, tasks } = spaces().e
  const { answer, problem, saved } = outcome
  const record = recordOf(given.id)
  const isThere = record !== undefined && !record.trashed
  const isWritten = isThere && programOf(record).trim() !== ''
  const hasWorked = isWritten || saved || (isThere && record.approved !== null)

  const isStopped = answer?.ended === 'stopped' || runs.isStopped(run)
  const state = isStopped ? 'stopped' : problem || !hasWorked ? 'failed' : 'done'
  const wrote = isWritten
    ? `Wrote “${record.title}”. It waits for your approval.`
    : 'Nothing was written.'
  const summary = problem
    ? problem.line || 'The automation agent stopped.'
    : firstSentence(answer?.text ?? '') || wrote
  try {
    tasks.update(task, present({ state, summary, cost: runs.costOf(run) }))
  } finally {
    if (state === 'failed') runs.end(run, 'failed', { error: problem ?? { line: summary } })
    else runs.end(run, state === 'done' ? 'worked' : 'stopped')
  }
  changed(given.space)
}

import type { TurnResult } from '#packages/agent'
import { firstSentence, type Problem, present } from '#packages/contracts'
import { PROGRAM } from '#packages/workflow'
import type { AutomationHost, AutomationRecord } from './automation-host.ts'
import type { Maker } from './maker-turns.ts'

/** How a turn went: its answer, or why there is none. */
export interface TurnOutcome {
  answer?: TurnResult
  problem?: Problem
  saved: boolean
}

/** Ends the task and the run of a turn alike, with what it leaves for whoever asked for it. */
export function endMakerTurn<Rec extends AutomationRecord, State>(
  { e, find, folder, changed }: AutomationHost<Rec>,
  maker: Pick<Maker<Rec, State>, 'name' | 'answers' | 'handback'>,
  given: Rec,
  { task: taskId, run, outcome }: { task: string; run: string; outcome: TurnOutcome },
): 'done' | 'failed' | 'stopped' {
  const { runs, tasks } = e
  const { answer, problem, saved } = outcome
  const record = find(given.id)
  const program = record && folder(record).readBytes(PROGRAM)?.toString().trim()
  const text = answer?.text.trim() ?? ''
  const hasWorked =
    Boolean(program) ||
    saved ||
    (record?.approved ?? null) !== null ||
    (maker.answers === true && text !== '')

  const isStopped = answer?.ended === 'stopped' || runs.isStopped(run)
  const state = isStopped ? 'stopped' : problem || !hasWorked ? 'failed' : 'done'
  const wrote = program
    ? `Wrote “${record?.title}”. It waits for your approval.`
    : 'Nothing was written.'
  const summary =
    problem && !isStopped ? problem.line || `${maker.name} stopped.` : firstSentence(text) || wrote
  try {
    const cost = runs.costOf(run)
    const task = tasks.get(taskId)
    const leaves = record && task && maker.handback?.(record, task, { text: text || summary, cost })
    tasks.update(taskId, present({ state, summary, cost, ...leaves }))
  } finally {
    if (state === 'failed') runs.end(run, 'failed', { error: problem ?? { line: summary } })
    else runs.end(run, state === 'done' ? 'worked' : 'stopped')
  }
  changed(record ?? given)
  return state
}

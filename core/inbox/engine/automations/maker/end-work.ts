import {
  firstSentence,
  type Handback,
  present,
  type Task,
  type ThingRef,
} from '#packages/contracts'
import { threadLines } from '#packages/programs'
import { inbox } from '../../bound.ts'
import type { InboxAutomation } from '../../types.ts'
import { automationLink } from '../acting/outlets.ts'
import { changedAutomation } from '../records/gate.ts'
import { findRecord, isThere } from '../records/records.ts'
import { programOf } from './work-of.ts'
import type { TurnAsked, TurnOutcome } from './working.ts'

/** What an automation’s id as a thing begins with. */
export const THING = 'inbox:automation-'

/** Ends the task and the run of a turn alike, with what it leaves for whoever asked for it. */
export function endWork(id: string, { task: taskId, run }: TurnAsked, outcome: TurnOutcome) {
  const { runs, tasks } = inbox().e
  const { answer, problem, saved } = outcome
  const automation = isThere(id) ? findRecord(id) : undefined
  const isWritten = automation !== undefined && programOf(id).trim() !== ''
  const answerText = answer?.text.trim() ?? ''
  const didSomething = isWritten || saved || (automation?.approved ?? null) !== null

  const state = endState(answer?.ended === 'stopped' || runs.isStopped(run), problem !== undefined)
  const hasWorked = state === 'done' && (didSomething || answerText !== '')
  const summary =
    state === 'failed'
      ? (problem?.line ?? 'The maker stopped.')
      : firstSentence(answerText) || wrote(isWritten ? automation : undefined)

  try {
    const cost = runs.costOf(run)
    const task = tasks.get(taskId)
    const thing = automation && automationThing(automation)
    const handback =
      automation &&
      thing &&
      task &&
      handbackOf(automation, thing, task, answerText || summary, cost)
    tasks.update(
      taskId,
      present({
        state: state === 'done' && !hasWorked ? 'failed' : state,
        summary,
        cost,
        handback,
        made: thing && [thing],
      }),
    )
  } finally {
    const end = state === 'stopped' ? state : hasWorked ? 'worked' : 'failed'
    runs.end(run, end, end === 'failed' ? { error: problem ?? { line: summary } } : {})
  }
  changedAutomation(id)
}

function endState(isStopped: boolean, hasFailed: boolean) {
  if (isStopped) return 'stopped'
  return hasFailed ? 'failed' : 'done'
}

function wrote(automation: InboxAutomation | undefined) {
  if (!automation) return 'Nothing was written.'
  return `Wrote “${automation.title}”. It waits for your approval.`
}

function automationThing({ id, title }: InboxAutomation): ThingRef {
  return { id: `${THING}${id}`, app: 'inbox', kind: 'flow', title, open: automationLink(id) }
}

function handbackOf(
  { session = '', approved }: InboxAutomation,
  { id, kind, title, open }: ThingRef,
  { started }: Task,
  said: string,
  cost: number | undefined,
): Handback {
  const lines = threadLines(inbox().e.sessions.growing(session)).filter(({ at }) => at >= started)
  const changes = lines.flatMap((line) => (line.kind === 'change' ? line.line : []))
  const changed = lines.flatMap((line) => {
    if (line.kind === 'change') return line.line
    return line.kind === 'check' ? `Its try, doing nothing: ${line.line}` : []
  })
  const needs =
    approved === null || changes.length > 0
      ? 'Your approval in Inbox: nothing runs until you approve it and turn it on there.'
      : undefined
  return present({
    things: [{ id, kind, title }],
    opens: [{ thing: id, link: open }],
    said,
    changed,
    needs,
    cost: cost ?? null,
  })
}

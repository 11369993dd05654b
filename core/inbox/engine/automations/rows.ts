import { present } from '#packages/contracts'
import { type GateState, type LastRun, lastRunIn, PROGRAM, shownHash } from '#packages/programs'
import { inbox } from '../bound.ts'
import type { InboxAutomation } from '../types.ts'
import { type BacklogPass, passOf } from './acting/backlog.ts'
import { declared, whensOf } from './events/declared-events.ts'
import { whenWords } from './events/event-words.ts'
import { makerTurns } from './maker/working.ts'
import { compileProgram } from './records/compile-program.ts'
import { gate } from './records/gate.ts'
import { folderOf, recordsOf } from './records/records.ts'

/** An automation as the list shows it. */
export interface AutomationRow {
  id: string
  name: string
  /** What it listens to, in words. */
  event: string
  /** The id of a logo. */
  logo: string
  on: boolean
  gate: GateState
  /** Names what is shown: an approval sends it back. */
  hash: string
  last: { at: number; state: LastRun['state'] | 'unfinished'; run: string } | null
  /** The last run failed. */
  amber: boolean
  /** Its maker works on it. */
  working?: true
  /** It goes through the messages that were here before. */
  backlog?: BacklogPass
}

export function automationRows(): AutomationRow[] {
  return recordsOf().map(automationRow)
}

export function automationRow(given: InboxAutomation): AutomationRow {
  const looked = gate().look(given)
  const { rec: automation, gate: state, files } = looked
  const { id, title, paused } = automation
  const whens = whensAsWritten(automation, files[PROGRAM] ?? '')
  const last = lastOf(automation)
  return present<AutomationRow>({
    id,
    name: title,
    event: whenWords(whens, declared()),
    logo: whens[0]?.origin ?? 'inbox',
    on: !paused && state === 'approved',
    gate: state,
    hash: shownHash(looked),
    last,
    amber: last?.state === 'failed',
    working: makerTurns().has(id) || undefined,
    backlog: passOf(id),
  })
}

/** What was approved, else what the program says so far. */
export function whensAsWritten({ trigger }: InboxAutomation, program: string) {
  const approved = whensOf(trigger)
  if (approved.length > 0 || program.trim() === '') return approved
  const compiled = compileProgram(program)
  return compiled.ok ? whensOf(compiled.trigger) : []
}

function lastOf(automation: InboxAutomation): AutomationRow['last'] {
  const last = lastRunIn(folderOf(automation))
  if (!last) return null
  const { runs } = inbox().e
  const run = runs.get(last.id)
  // Its file still says so when the engine ended while it ran.
  const isCutOff = last.state === 'running' && (!run || runs.isEnded(run))
  const state = isCutOff ? 'unfinished' : last.state
  return { at: last.finished ?? last.started, state, run: last.id }
}

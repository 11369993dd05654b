import { present } from '#packages/contracts'
import {
  type CutOffRun,
  cutOffOf,
  type GateState,
  goingTurn,
  type LastOf,
  lastOf,
  PROGRAM,
  shownHash,
} from '#packages/programs'
import { inbox } from '../bound.ts'
import type { InboxAutomation } from '../types.ts'
import { type BacklogPass, passOf } from './acting/backlog.ts'
import { declared } from './events/declared-events.ts'
import { whenWords } from './events/event-words.ts'
import { whensAsWritten } from './events/whens-as-written.ts'
import { host } from './host.ts'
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
  last: LastOf | null
  /** The last run failed, or one was cut off. */
  amber: boolean
  /** Until the person has opened the automation. */
  cutOff?: CutOffRun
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
  const last = lastOf(inbox().e, folderOf(automation)) ?? null
  const cutOff = cutOffOf(host(), automation)
  return present<AutomationRow>({
    id,
    name: title,
    event: whenWords(whens, declared()),
    logo: whens[0]?.origin ?? 'inbox',
    on: !paused && state === 'approved',
    gate: state,
    hash: shownHash(looked),
    last,
    amber: last?.state === 'failed' || cutOff !== undefined,
    cutOff,
    working: goingTurn(id) ? true : undefined,
    backlog: passOf(id),
  })
}

import { badInput } from '#packages/contracts'
import { perEngine } from '#packages/engine'
import { inbox } from '../bound.ts'
import type { InboxAutomation } from '../types.ts'
import { backlogOf, startPass, stopPass } from './acting/backlog.ts'
import { forgetHeard, heardUntil, noteHeard } from './acting/heard.ts'
import { changedAutomation, gate } from './records/gate.ts'
import { findRecord, putRecord } from './records/records.ts'

/** The last press of each automation’s switch, by its id: an On that still reads gives way to it. */
const presses = perEngine(() => new Map<string, symbol>())

/**
 * Turns an automation on for what comes from now on, with `backlog` for what is already here too.
 * Throws 400 unless it is approved as it is.
 */
export async function turnOn(
  id: string,
  { backlog: wanted = false } = {},
): Promise<InboxAutomation> {
  mustBeApproved(findRecord(id))
  const press = notePress(id)
  const backlog = wanted ? await backlogOf(findRecord(id)) : undefined

  // Reading what is here takes a while.
  if (presses().get(id) !== press) return findRecord(id)
  const automation = mustBeApproved(findRecord(id))
  const now = inbox().e.store.now()
  // Pressed again, it mustn’t pass over what came since the last look.
  const before = automation.paused ? undefined : { ...automation, heard: heardUntil(id) }
  const since = before?.since ?? backlog?.rows[0]?.at ?? now
  const onAt = before?.onAt ?? now
  const on = putRecord({ ...gate().setPaused(automation, false), since, onAt })
  if (before?.heard === undefined) forgetHeard(id)
  else noteHeard(id, before.heard)
  changedAutomation(id)
  if (backlog?.rows.length) startPass(id, backlog)
  return on
}

export function turnOff(id: string): InboxAutomation {
  notePress(id)
  stopPass(id)
  return gate().setPaused(findRecord(id), true)
}

function notePress(id: string): symbol {
  const press = Symbol(id)
  presses().set(id, press)
  return press
}

function mustBeApproved(automation: InboxAutomation): InboxAutomation {
  const { rec, gate: state } = gate().look(automation)
  if (state === 'approved') return rec
  throw badInput(
    rec.approved === null
      ? 'Approve it first: it isn’t approved yet, so it can’t be on.'
      : `It changed since revision ${rec.approved}: approve it again first.`,
  )
}

import { perEngine } from '#packages/engine'
import { type Gate, gateOf } from '#packages/programs'
import { inbox } from '../../bound.ts'
import type { InboxAutomation } from '../../types.ts'
import { noteHeard } from '../acting/heard.ts'
import { compileProgram } from './compile-program.ts'
import { decided, findRecord, folderOf, putRecord } from './records.ts'

/**
 * Lets an automation act only as the person approved it. Nothing is armed: each look asks anew what
 * is on, and what it listens to.
 */
export const gate: () => Gate<InboxAutomation> = perEngine(({ sessions, store }) => {
  return gateOf<InboxAutomation>({
    files: folderOf,
    put: putRecord,
    get: findRecord,
    approvals: decided().approvals,
    compile: compileProgram,
    arm({ id, paused }) {
      // What came before this approval, or while it had none, isn’t its own.
      if (!paused) noteHeard(id, store.now())
      changedAutomation(id)
    },
    disarm: ({ id }) => changedAutomation(id),
    changed: ({ id }) => changedAutomation(id),
    sessions,
    now: store.now,
  })
})

/** It acts on new messages. */
export function isAutomationOn(record: InboxAutomation): boolean {
  return !record.paused && gate().look(record).gate === 'approved'
}

/** Tells the window. */
export function changedAutomation(id: string) {
  inbox().e.events.emit({ kind: 'app', app: 'inbox', what: 'automation', id })
}

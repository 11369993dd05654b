import { perEngine } from '#packages/engine'
import { type Approval, type Gate, gateOf } from '#packages/programs'
import { inbox } from '../../bound.ts'
import type { InboxAutomation } from '../../types.ts'
import { compileProgram } from './compile-program.ts'
import { findRecord, folderOf, putRecord } from './records.ts'

/**
 * Lets an automation act only as the person approved it. Nothing is armed: each look asks anew what
 * is on, and what it listens to.
 */
export const gate: () => Gate<InboxAutomation> = perEngine(({ sessions, store }) => {
  const { state } = inbox()
  return gateOf<InboxAutomation>({
    files: folderOf,
    put: putRecord,
    get: findRecord,
    approvals: {
      get: approvalOf,
      set: (id, approval) => state.set(approvalKey(id), approval),
    },
    compile: compileProgram,
    arm: ({ id }) => changedAutomation(id),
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

/** The one revision that the person’s approval stands for. */
export function approvedRevision(id: string): number | undefined {
  return approvalOf(id)?.revision
}

export function forgetApproval(id: string) {
  inbox().state.del(approvalKey(id))
}

/** Tells the window. */
export function changedAutomation(id: string) {
  inbox().e.events.emit({ kind: 'app', app: 'inbox', what: 'automation', id })
}

function approvalOf(id: string) {
  return inbox().state.get<Approval | undefined>(approvalKey(id), undefined)
}

/** Outside its folder, so that no file there can approve it. */
function approvalKey(id: string) {
  return `automation-approved:${id}`
}

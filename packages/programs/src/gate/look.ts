import { perEngine } from '#packages/engine'
import type { ProgramRecord, WorkingFiles } from '#packages/workflow'
import { changeLine, changesOf } from '../folder/changes.ts'
import { hashOf } from '../folder/hash-of.ts'
import { filesOf } from '../folder/revisions.ts'
import type {
  ChangedBy,
  FileChange,
  GateHost,
  GateLook,
  GateState,
  ProgramRevision,
} from '../types.ts'
import { note } from './note.ts'
import { forgetReads, readRevision, readWorking } from './reads.ts'
import { inTurn } from './turns.ts'

/** The working files of each record at its last counted look, from which the next one differs. */
export const snapshots = perEngine(() => new Map<string, WorkingFiles>())

/**
 * Notices what changed in the working files since the last look. A change stops the program from
 * running on its own, and files that are back as they were approved start it again. While a maker
 * agent works, its changes wait for its own saves and the look that ends its turn.
 */
export function look<Rec extends ProgramRecord>(
  host: GateHost<Rec>,
  rec: Rec,
  by?: ChangedBy,
  { quiet = false }: { quiet?: boolean } = {},
): GateLook<Rec> {
  const { files, hash } = readWorking(rec.id, host.files(rec))
  const revision = approvedOf(host, rec)
  const isBack = revision?.hash === hash
  const gate: GateState = rec.approved === null ? 'new' : isBack ? 'approved' : 'not-approved'
  const current = { files, hash, gate, ...(revision && { revision }) }
  if (inTurn(rec.id) && by !== 'agent' && by !== 'person') return { rec, ...current, changed: [] }

  let stored = rec
  let changed: FileChange[] = []
  if (hash !== rec.seen) {
    changed = changesOf(snapshots().get(rec.id) ?? (revision ? filesOf(revision) : {}), files)
    stored = host.put({ ...rec, seen: hash, changes: isBack ? 0 : rec.changes + 1 })
    // First of all, so that nothing that fails below leaves a changed program running.
    if (isBack) host.arm(stored)
    else host.disarm(stored)
    if (changed.length > 0 && !quiet) {
      const data = { thread: 'change', by: by ?? 'outside', files: changed }
      note(host, stored, data, changeLine(changed))
    }
    host.changed(stored)
  }
  snapshots().set(rec.id, files)
  return { rec: stored, ...current, changed }
}

export function forgetLooks(id: string): void {
  snapshots().delete(id)
  forgetReads(id)
}

/**
 * The revision when the person approved exactly these files: whoever writes in the program’s
 * folder can’t change the approval, which the host keeps elsewhere.
 */
export function trusted<Rec extends ProgramRecord>(
  host: GateHost<Rec>,
  rec: Rec,
  revision: ProgramRevision | undefined,
): ProgramRevision | undefined {
  if (!revision) return undefined
  return isApproved(host, rec, revision, hashOf(filesOf(revision))) ? revision : undefined
}

function approvedOf<Rec extends ProgramRecord>(host: GateHost<Rec>, rec: Rec) {
  if (rec.approved === null) return undefined
  const read = readRevision(rec.id, host.files(rec), rec.approved)
  return read && isApproved(host, rec, read.revision, read.hash) ? read.revision : undefined
}

function isApproved<Rec extends ProgramRecord>(
  { approvals }: GateHost<Rec>,
  { id }: Rec,
  revision: ProgramRevision,
  hash: string,
): boolean {
  const approval = approvals.get(id)
  return approval?.revision === revision.number && approval.hash === hash && revision.hash === hash
}

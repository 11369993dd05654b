import { badInput, missing, present, TessaryError } from '#packages/contracts'
import { PROGRAM, type ProgramRecord } from '#packages/workflow'
import { putBackFiles } from '../folder/edits.ts'
import { nextNumber, revisionOf, writeRevision } from '../folder/revisions.ts'
import type { GateHost, ProgramRevision } from '../types.ts'
import { checked, problemsLine } from './checked.ts'
import { look, snapshots } from './look.ts'
import { note } from './note.ts'
import { shownHash } from './shown-hash.ts'
import { inTurn } from './turns.ts'

/**
 * The person’s yes to the working files as they are: a new revision, which may run on its own. With
 * the hash of what was `shown`, only to that.
 */
export function approve<Rec extends ProgramRecord>(
  host: GateHost<Rec>,
  given: Rec,
  shown?: string,
): { rec: Rec; revision: ProgramRevision } {
  // It may have written something else since the person read the program.
  if (inTurn(given.id)) {
    throw badInput('The agent is still writing it.', {
      fix: 'Approve it when the agent has finished.',
    })
  }
  const looked = look(host, given)
  const { rec, files, hash, gate } = looked
  if (shown !== undefined && shown !== shownHash(looked)) {
    throw new TessaryError('It changed since you opened it: look again.', { status: 409 })
  }
  if (gate === 'approved') {
    throw badInput(`Nothing changed since revision ${rec.approved}: it is approved.`)
  }
  const { [PROGRAM]: program = '', ...scripts } = files
  if (program.trim() === '') throw badInput('There is nothing to approve yet: it has no program.')
  const compiled = host.compile(program)
  if (!compiled.ok) {
    const problems = problemsLine(checked(compiled))
    throw badInput('The program doesn’t compile, so it can’t be approved.', problems)
  }
  const { summary, trigger, uses } = compiled
  host.checkTrigger?.(trigger)

  const at = host.now()
  const folder = host.files(rec)
  const number = nextNumber(folder)
  const revision: ProgramRevision = present({
    id: `${rec.id}#${number}`,
    workflow: rec.id,
    number,
    program,
    scripts,
    hash,
    trigger,
    summary,
    by: 'person' as const,
    at,
    session: rec.session,
  })
  writeRevision(folder, revision)
  host.approvals.set(rec.id, { revision: number, hash })
  const values = Object.entries(rec.values).filter(([name]) => uses.params.includes(name))
  const stored = host.put({
    ...rec,
    approved: number,
    approvedAt: at,
    trigger,
    changes: 0,
    seen: hash,
    values: Object.fromEntries(values),
    ...host.approving?.(rec, compiled, at),
  })
  snapshots().set(rec.id, files)
  host.arm(stored)
  note(host, stored, { thread: 'approved', number }, `You approved revision ${number}`)
  return { rec: stored, revision }
}

/** Makes the working files those of a revision, of the approved one when none is named. */
export function putBack<Rec extends ProgramRecord>(
  host: GateHost<Rec>,
  rec: Rec,
  number = rec.approved,
): { rec: Rec; number: number } {
  if (number === null) {
    throw badInput('It has no revision to put back: it was never approved.', {
      fix: 'Throw it away instead, or change it.',
    })
  }
  const folder = host.files(rec)
  const revision = revisionOf(folder, number)
  if (!revision) throw missing(`It has no revision ${number}.`)
  const aside = putBackFiles(folder, revision, host.now())
  const looked = look(host, rec, 'person', { quiet: true })
  const data = { thread: 'put-back', number }
  const rest = aside ? `; what was never approved is in ${aside}` : ''
  note(host, looked.rec, data, `You put back revision ${number}${rest}`)
  return { rec: looked.rec, number }
}

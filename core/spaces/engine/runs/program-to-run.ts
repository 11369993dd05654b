import { badInput, blocked, TessaryError } from '#packages/contracts'
import { goingRun, PROGRAM } from '#packages/programs'
import type { SpaceAutomation } from '#packages/spaces'
import type { WorkingFiles } from '#packages/workflow'
import { gate } from '../automations/gate.ts'
import type { AutomationRun } from '../types.ts'

/** What is run: a revision as it was approved, else the files as they are. */
export interface Program {
  record: SpaceAutomation
  files: WorkingFiles
  revision: number | null
}

/** Throws when it may not run now. */
export function programToRun(
  given: SpaceAutomation,
  { check, by }: Pick<AutomationRun, 'check' | 'by'>,
): Program {
  const { rec: record, files, gate: state, revision } = gate().look(given)
  if (!check && goingRun(record.id)) throw busy(record)
  if (!check && state === 'approved' && revision) {
    // The agent may be changing a script at this moment.
    const approved = { ...revision.scripts, [PROGRAM]: revision.program }
    return { record, files: approved, revision: revision.number }
  }
  if (check || by === 'you') {
    if (!files[PROGRAM]?.trim()) throw badInput('There is no program to run yet.')
    return { record, files, revision: null }
  }
  throw blocked(
    record.approved === null
      ? `“${record.title}” isn’t approved yet, so it doesn’t run.`
      : `“${record.title}” changed since revision ${record.approved}, so it waits for your approval.`,
    'Open it in Spaces and approve it.',
  )
}

export function busy({ title }: SpaceAutomation): TessaryError {
  return new TessaryError(`“${title}” is running already.`, {
    fix: 'Wait until it has ended, or stop it.',
    status: 409,
  })
}

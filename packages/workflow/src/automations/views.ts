import { createHash } from 'node:crypto'
import { missing, present } from '#packages/contracts'
import type { Jobs } from '#packages/jobs'
import { KIND } from '../running/carry-out.ts'
import type {
  AutomationStore,
  RevisionView,
  WorkflowRecord,
  WorkflowRevision,
  WorkflowView,
} from '../types.ts'

interface Kept {
  automations: AutomationStore
  jobs: Pick<Jobs, 'get'>
}

export function workflowOf(record: WorkflowRecord, { automations, jobs }: Kept): WorkflowView {
  const { id, name, space, about, made, latest, every, values, vetted } = record
  const vettingLost = lostVetting(record, automations)
  const holds = vettingLost === null ? vetted : null
  const job = every === null ? undefined : jobs.get(jobKey(id))
  const isArmed = job?.state === 'due' || job?.state === 'running'
  return {
    id,
    name,
    space,
    about,
    made,
    latest,
    every,
    values,
    vettingLost,
    vetted: holds?.revision ?? null,
    vettedAt: holds?.at ?? null,
    next: isArmed ? job.at : null,
  }
}

/** Why the vetting no longer holds. It does again once the program is back as it was. */
function lostVetting(record: WorkflowRecord, automations: AutomationStore): string | null {
  const { vetted } = record
  if (!vetted) return null
  const revision = automations.revision(record, vetted.revision)
  const lead = `revision ${vetted.revision} was vetted, but`
  if (!revision) return `${lead} it is gone, so no revision is vetted`
  if (digestOf(revision.program) === vetted.digest) return null
  return `${lead} its program was changed since, so no revision is vetted; save the program as a new revision and vet that`
}

export function revisionView(
  { number, program, graph, summary, digest, by, session, at }: WorkflowRevision,
  { vetted }: WorkflowView,
): RevisionView {
  return present({
    number,
    program,
    graph,
    summary,
    digest,
    by,
    session,
    at,
    vetted: number === vetted,
  })
}

export function revisionOr404(
  record: WorkflowRecord,
  number: number,
  automations: AutomationStore,
): WorkflowRevision {
  const { name, latest } = record
  const isOne = Number.isInteger(number) && number >= 1 && number <= latest
  const revision = isOne ? automations.revision(record, number) : undefined
  if (revision) return revision
  throw missing(`“${name}” has no version ${number}; its versions are 1 to ${latest}.`)
}

export function digestOf(program: string): string {
  return createHash('sha256').update(program).digest('hex')
}

/** The id of the job that starts an automation on its schedule. */
export function jobKey(id: string): string {
  return `${KIND}:${id}`
}

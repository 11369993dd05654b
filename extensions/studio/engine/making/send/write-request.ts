import { type FunctionContext, present } from '#packages/contracts'
import { makeId } from '#packages/store'
import { changed, studio } from '../../state/studio.ts'
import { projectOf, requestsOf } from '../records/lookups.ts'
import { noteModel } from '../runner/end-run.ts'
import { queueRequest } from '../runner/queue-request.ts'
import type { MakingAsk, PreparedRequest, PriceCard } from '../types/ask.ts'
import type { MakingRequest } from '../types/records.ts'
import type { RequestPlace } from './place-request.ts'

/**
 * Writes a request down and tells its run who makes it. One that asks nobody is queued with it. One that
 * was stopped meanwhile stands there as stopped, with the sounds that its project took over.
 */
export function writeRequest(
  { toLibrary }: Pick<MakingAsk, 'toLibrary'>,
  prepared: PreparedRequest,
  card: PriceCard,
  {
    place,
    status: next,
    run,
    firstStep,
  }: {
    place: RequestPlace
    status: 'asking' | 'queued'
    run: FunctionContext['run']
    firstStep: string
  },
): MakingRequest {
  const status = run.stopped() ? 'canceled' : next
  const { part, task, model, prompt, params } = prepared
  const { remakes, attachments } = place
  // It may have been deleted or renamed while the attachments were taken over.
  const project = projectOf(place.project)
  const { e, projects, requests } = studio()
  const id = makeId('rq')
  const now = e.store.now()
  const highest = requestsOf(project.id).reduce((most, { seq }) => Math.max(most, seq), 0)
  const request: MakingRequest = {
    id,
    project: project.id,
    seq: remakes?.seq ?? highest + 1,
    head: remakes?.head ?? id,
    part: part.id,
    task: task.id,
    model: model.id,
    prompt,
    attachments,
    params,
    status,
    progress: 0,
    estimate: card.cost,
    cost: null,
    bound: card.bound,
    via: card.via,
    run: run.id,
    at: now,
    ...present({
      toLibrary: toLibrary || undefined,
      sent: card.prompt ?? undefined,
      finished: status === 'canceled' ? now : undefined,
    }),
  }
  // All or nothing: a request without its job would be made after the next start.
  requests.batch(() => {
    requests.put(request)
    projects.put({ ...project, model: model.id, updated: now })
    run.step(firstStep).done()
    noteModel(run.id, request)
    if (status === 'queued') queueRequest(id)
  })
  changed('make', project.id)
  return requests.get(id) ?? request
}

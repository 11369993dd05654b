import type { Engine } from '#packages/engine'
import { makeId } from '#packages/store'
import { studio } from '../../state/studio.ts'
import { newProject } from '../records/new-project.ts'
import type { MakingProject, MakingRequest } from '../types/records.ts'
import { queueRequest } from './queue-request.ts'
import { settled } from './settled.ts'

/** A request for tests, as sending leaves it, with the run of the call that sent it. */
export function testRequest(
  e: Engine,
  fields: Partial<MakingRequest> = {},
  project: MakingProject = newProject({ name: 'Chairs', part: 'i-words' }),
): MakingRequest {
  const run = e.runs.start({
    app: 'studio',
    function: 'studio.image',
    origin: 'button',
    what: 'Making pictures',
  })
  const id = makeId('rq')
  return studio().requests.put({
    id,
    project: project.id,
    seq: 1,
    head: id,
    part: 'i-words',
    task: 'create',
    model: 'google/gemini-nano-banana-2.1',
    prompt: 'a red chair',
    attachments: [],
    params: { aspect: '1:1' },
    status: 'queued',
    progress: 0,
    estimate: 0.4,
    cost: null,
    bound: 'exact',
    via: 'openrouter',
    run: run.id,
    at: e.store.now(),
    ...fields,
  })
}

/** Has requests made, all at once, and gives them as they ended. */
export async function made(e: Engine, ...requests: MakingRequest[]): Promise<MakingRequest[]> {
  for (const { id } of requests) queueRequest(id)
  await e.jobs.tick()
  return Promise.all(
    requests.map(async ({ id }) => {
      const request = await settled(id, 30_000)
      if (!request) throw new Error(`${id} never ended`)
      return request
    }),
  )
}

import { present } from '#packages/contracts'
import { pause } from '#packages/models'
import { changed, studio } from '../../state/studio.ts'
import { payeeOf } from '../records/payee-of.ts'
import type { MakingOutput, MakingRequest } from '../types/records.ts'
import { releasePrice } from './holds.ts'
import { forgetUnwritten, runningRequest } from './note-running.ts'

const AGAIN_MS = 5000

type End = Partial<MakingRequest> & { status: 'done' | 'error' | 'canceled' }

/**
 * Writes how a request ended, with its results, and puts what it cost on the run that sent it: all of
 * it or nothing, so that no crash loses a charge or counts it twice. Called once for each request.
 */
export function closeRequest(
  request: MakingRequest,
  end: End,
  outputs: readonly MakingOutput[] = [],
): MakingRequest {
  const { e, projects, requests, outputs: results } = studio()
  const finished = e.store.now()
  const ended = present({ ...request, ...end, finished })
  requests.batch(() => {
    requests.put(ended)
    for (const output of outputs) results.put(output)
    const project = end.status === 'done' && projects.get(request.project)
    if (project) projects.put({ ...project, updated: finished })
    charge(ended)
  })
  // Nothing may come between the two: the month would miss it, or have it twice.
  releasePrice(ended.id)
  forgetUnwritten(ended.id)
  changed('make', ended.project)
  return ended
}

/**
 * Ends a request that is running, as soon as the disk has room for it: a full one loses neither a
 * result nor its charge. Undefined when it was stopped meanwhile.
 */
export async function closeRunning(
  id: string,
  end: (request: MakingRequest) => End,
  outputs?: readonly MakingOutput[],
): Promise<MakingRequest | undefined> {
  const { e, closed } = studio()
  for (;;) {
    const request = runningRequest(id)
    if (!request) return undefined
    try {
      return closeRequest(request, end(request), outputs)
    } catch (error) {
      e.log(`studio: the end of ${id} couldn’t be written`, error)
      await pause(AGAIN_MS, closed)
    }
  }
}

/** A run that has ended by now takes it, too. */
function charge({ run, cost, costSource, via }: MakingRequest) {
  const { runs } = studio().e
  if (!run) return
  if (costSource === 'plan') runs.update(run, { plan: true })
  else if (cost !== null) runs.cost(run, cost, payeeOf(via))
}

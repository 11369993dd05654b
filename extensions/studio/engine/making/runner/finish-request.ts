import type { ThingRef } from '#packages/contracts'
import { studio } from '../../state/studio.ts'
import { outputsOf } from '../records/lookups.ts'
import { outputThing } from '../records/output-things.ts'
import type { MakingOutput, MakingRequest } from '../types/records.ts'
import type { RequestEnd } from '../types/run.ts'
import { endRunOf } from './end-run.ts'
import { keepOutput } from './keep-output.ts'

/**
 * Ends the run of the call that sent the request, with what was made or why not. What it cost is on
 * the run already: that is written in one batch with the request’s own end.
 */
export async function finishRequest(request: MakingRequest, end: RequestEnd): Promise<void> {
  const made: ThingRef[] = []
  for (const output of end.state === 'worked' ? outputsOf(request.id) : []) {
    made.push(await offer(request, output))
  }
  if (!studio().closed.aborted) endRunOf(request, end, made)
}

/** Puts a result where other apps find it. */
async function offer(request: MakingRequest, output: MakingOutput): Promise<ThingRef> {
  const { e, projects } = studio()
  if (request.toLibrary && output.kind !== 'text') {
    try {
      const item = await keepOutput(output.id)
      if (item) return item
    } catch (error) {
      e.log(`studio: ${output.id} couldn’t be kept in the Library`, error)
    }
  }
  const project = projects.get(request.project) ?? undefined
  return e.things.ref(e.things.add(outputThing(project, request, output)))
}

import { studio } from '../../state/studio.ts'
import { chargeSoFar } from '../records/charge.ts'
import { getRequest } from '../records/lookups.ts'
import type { MakingRequest } from '../types/records.ts'
import { closeRequest, closeRunning } from './close-request.ts'
import { endRunOf } from './end-run.ts'
import { isOpen } from './is-open.ts'
import { runningRequest } from './note-running.ts'
import { tellSettled } from './settled.ts'
import { stoppedLine } from './stopped-line.ts'
import { underWay } from './under-way.ts'

/** After a full disk. */
const AGAIN_MS = 5000

/** Stops a request; false when there was nothing to stop. */
export function cancelRequest(id: string): boolean {
  const request = runningRequest(id) ?? getRequest(id)
  if (!request || !isOpen(request)) return false
  try {
    tellStopped(closeRequest(request, stoppedEnd(request)))
  } catch (error) {
    // One that waits for its place must not be paid for later.
    studio().e.after(AGAIN_MS, 'studio: stopping a request', () => void cancelRequest(id))
    throw error
  } finally {
    // On a full disk it stops, too.
    underWay().get(id)?.stop.abort()
    if (request.job) studio().e.jobs.cancel(request.job)
  }
  return true
}

/** Ends a request whose work was stopped before that could be written. */
export async function endStopped(id: string) {
  const request = await closeRunning(id, stoppedEnd)
  if (request) tellStopped(request)
}

function stoppedEnd(request: MakingRequest) {
  return { status: 'canceled', seen: studio().e.store.now(), ...chargeSoFar(request) } as const
}

/** Tells whoever waits for it, and ends its run. */
export function tellStopped(request: MakingRequest) {
  const { e } = studio()
  tellSettled(request.id)
  try {
    endRunOf(request, { state: 'stopped', line: stoppedLine(request) })
  } catch (error) {
    e.log(`studio: the run of ${request.id} couldn’t be ended yet`, error)
    e.after(AGAIN_MS, 'studio: ending the run of what was stopped', () => tellStopped(request))
  }
}

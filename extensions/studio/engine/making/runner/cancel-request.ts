import { changed, studio } from '../../state/studio.ts'
import { chargeSoFar } from '../records/charge.ts'
import { getRequest } from '../records/lookups.ts'
import { closeRequest } from './close-request.ts'
import { endRun } from './end-run.ts'
import { isOpen } from './is-open.ts'
import { tellSettled } from './settled.ts'
import { stoppedLine } from './stopped-line.ts'
import { underWay } from './under-way.ts'

/** Stops a request; false when there was nothing to stop. */
export function cancelRequest(id: string): boolean {
  const request = getRequest(id)
  if (!request || !isOpen(request)) return false
  const { e } = studio()
  try {
    const ended = closeRequest(request, {
      status: 'canceled',
      seen: e.store.now(),
      ...chargeSoFar(request),
    })
    endRun(ended, { state: 'stopped', line: stoppedLine(ended) })
  } finally {
    // On a full disk it stops, too.
    underWay().get(id)?.stop.abort()
    if (request.job) e.jobs.cancel(request.job)
    changed('make', request.project)
    tellSettled(id)
  }
  return true
}

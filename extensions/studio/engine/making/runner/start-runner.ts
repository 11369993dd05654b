import { readdirSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { join } from 'node:path'
import { studio } from '../../state/studio.ts'
import { payeeOf } from '../records/payee-of.ts'
import type { MakingRequest } from '../types/records.ts'
import { cancelRequest } from './cancel-request.ts'
import { closeRequest } from './close-request.ts'
import { endRun } from './end-run.ts'
import { handleRequest } from './handle-request.ts'
import { holdPrice } from './holds.ts'
import { queueRequest, REQUEST_JOB } from './queue-request.ts'

/** Cancels the requests that were still asking, then has queued and cut off ones run. */
export function startRunner() {
  const { e, requests } = studio()
  clearScratch()
  for (const request of requests.all("status = 'asking'")) cancelAsking(request)
  for (const request of requests.all("status in ('queued', 'running')")) {
    // The month counts it as spent until its charge is known.
    const { id, estimate, via } = request
    holdPrice(id, e.models.ledger.hold(estimate ?? 0, payeeOf(via)))
    queueAnew(request)
  }
  for (const request of endedWithOpenRun()) queueAnew(request)
  e.runs.onEnded(({ id, state }) => {
    if (state === 'stopped') stopRequestsOf(id)
  })
  e.jobs.handle(REQUEST_JOB, handleRequest, { alongside: true })
}

function cancelAsking(request: MakingRequest) {
  const error = 'The Tessary restarted before you said yes'
  const canceled = closeRequest(request, { status: 'canceled', error })
  endRun(canceled, {
    state: 'stopped',
    line: 'Not made: the Tessary restarted before you said yes.',
  })
}

/** Those that ended right before the engine did: what they made wasn’t handed on yet. */
function endedWithOpenRun(): MakingRequest[] {
  const { e, requests } = studio()
  return requests.all("status in ('done', 'error') and run in (select value from json_each(?))", [
    JSON.stringify(e.runs.interruptedAtStart()),
  ])
}

/** Its job may have ended with the engine. */
function queueAnew({ id, job }: MakingRequest) {
  const state = job && studio().e.jobs.get(job)?.state
  if (state !== 'due' && state !== 'running') queueRequest(id)
}

/** Also those that no work hears the run’s own signal for: they ask, or wait for their place. */
function stopRequestsOf(run: string) {
  for (const { id } of studio().requests.all('run = ?', [run])) cancelRequest(id)
}

/** Removes the folders of work that a crash cut off. */
function clearScratch() {
  const { e, dirs } = studio()
  if (e.store.memory) return
  const folders = readdirSync(dirs.requests).map((name) => join(dirs.requests, name))
  e.after(0, 'studio: clearing what a crash left', async () => {
    for (const folder of folders) await rm(folder, { recursive: true, force: true })
  })
}

import { messageOf } from '#packages/contracts'
import { library } from '../library/library.ts'
import { changed, studio } from '../state/studio.ts'
import type { JobContext, StudioJob } from '../types/job.ts'
import { PROGRESS_EVERY } from '../types/numbers.ts'
import { endDone, endFailed, endSkipped, untilWritten } from './end-job.ts'
import { handlers } from './handlers.ts'
import { laneOf } from './job-types.ts'
import { reasonToSkip, wasStopped } from './reason-to-skip.ts'
import { running } from './running.ts'
import { addSample } from './samples.ts'

/**
 * Does a job that was started and writes how it ended; answers how many milliseconds it took, or
 * nothing when there was nothing to do. One that the engine’s close cuts off stays as it is, for the
 * next start.
 */
export async function carryOut(job: StudioJob, background: boolean): Promise<number | undefined> {
  const { closed } = studio()
  const reason = reasonToSkip(job)
  if (reason) {
    await untilWritten(job, () => endSkipped(job, reason))
    return undefined
  }

  changed('jobs')
  const begun = performance.now()
  const failure = await failureOf(job, background)
  const ms = Math.max(1, Math.round(performance.now() - begun))
  if (closed.aborted) return undefined

  if (!failure && laneOf(job) !== 'user') {
    addSample({ type: job.type, ms, seconds: library().get(job.item ?? '')?.seconds ?? 0 })
  }
  await untilWritten(job, () => writeEnd(job, failure))
  changed('processing')
  return ms
}

function writeEnd(job: StudioJob, failure?: { error: unknown }) {
  const result = running().get(job.id)?.result
  const isStopped = job.run !== undefined && wasStopped(job.run)
  const reason = !result && (failure || isStopped) ? reasonToSkip(job) : undefined
  if (reason) return endSkipped(job, reason)
  if (failure) studio().e.log(`studio job ${job.type} failed: ${messageOf(failure.error)}`)
  // What it made is there, whatever failed afterwards.
  if (failure && !result) endFailed(job, failure.error)
  else endDone(job, result)
}

async function failureOf(job: StudioJob, background: boolean) {
  try {
    await handlers().get(job.type)?.(contextOf(job, background))
    return undefined
  } catch (error) {
    return { error }
  }
}

function contextOf(job: StudioJob, background: boolean): JobContext {
  const { e, jobs, closed } = studio()
  let reported = Number.NEGATIVE_INFINITY

  function change(fields: Partial<StudioJob>) {
    const current = running().get(job.id)
    if (!current || closed.aborted) return
    const next = { ...current, ...fields }
    running().set(job.id, next)
    if (jobs.get(job.id)) jobs.put(next)
    changed('jobs')
  }

  return {
    job,
    payload: job.payload,
    background,
    signal: job.run ? AbortSignal.any([closed, e.runs.signalOf(job.run)]) : closed,
    progress(share) {
      const now = performance.now()
      if (!Number.isFinite(share) || now - reported < PROGRESS_EVERY) return
      reported = now
      change({ progress: Math.min(1, Math.max(0, share)) })
    },
    setResult: (result) => change({ result }),
  }
}

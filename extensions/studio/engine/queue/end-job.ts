import { messageOf, type Problem, present } from '#packages/contracts'
import { changed, studio } from '../state/studio.ts'
import type { StudioJob } from '../types/job.ts'
import { JOBS, laneOf } from './job-types.ts'

/** The letters of a failure that a job keeps. Its run keeps all. */
const LONGEST_ERROR = 500

/** How long until something is tried again that the disk had no room for. */
export const AGAIN_MS = 1_000

/*
 * A job’s end is written on the job, then on the run of the call that handed it its work. The run
 * ends when the job can’t be written, too.
 */

/**
 * Has the end of a job in work written, however often it takes: without it the job would seem to be in
 * work until the next start.
 */
export async function untilWritten({ id }: StudioJob, write: () => void) {
  const { e, jobs, closed } = studio()
  while (!closed.aborted) {
    try {
      return write()
    } catch (error) {
      if (jobs.get(id)?.status !== 'running') throw error
      await new Promise<void>((again) => {
        e.after(AGAIN_MS, 'studio: writing the end of a job', again)
      })
    }
  }
}

export function endDone(job: StudioJob, result?: string) {
  try {
    write(job, { status: 'done', progress: 1, error: undefined, result })
  } finally {
    endRun(job, { made: result })
  }
}

export function endSkipped(job: StudioJob, reason: string) {
  try {
    write(job, { status: 'skipped', error: reason })
  } finally {
    endRun(job, { problem: { line: `Not done: ${reason}.` } })
  }
}

export function endFailed(job: StudioJob, failure: unknown) {
  const message = messageOf(failure)
  try {
    write(job, { status: 'error', error: message.slice(0, LONGEST_ERROR) })
  } finally {
    endRun(job, {
      problem: { line: `${JOBS[job.type].words} didn’t work.`, detail: message || undefined },
    })
  }
}

/** Over the job as it is stored. One that a reset took away stays away. */
function write({ id }: StudioJob, end: Partial<StudioJob>) {
  const { e, jobs } = studio()
  const stored = jobs.get(id)
  if (stored) {
    jobs.put(present({ ...stored, ...end, finished: e.store.now() }))
    if (laneOf(stored) !== 'user') forgetFailures(stored)
  }
  changed('jobs')
}

/**
 * What can’t be read is tried again at each start, and when its file changes: only the last time tells
 * whether it failed.
 */
function forgetFailures({ id, type, item }: StudioJob) {
  const earlier = "item is ? and +type = ? and +status = 'error' and id <> ?"
  studio().jobs.run(`delete from @t where ${earlier}`, item ?? null, type, id)
}

/** One that has ended, by Stop or with the last engine, stays as it is. */
function endRun({ run: id }: StudioJob, { made, problem }: { made?: string; problem?: Problem }) {
  const { runs, things, events } = studio().e
  const run = id === undefined ? undefined : runs.get(id)
  if (!run || runs.isEnded(run)) return
  const thing = made === undefined ? undefined : things.get(`studio:${made}`)
  if (thing) runs.made(run.id, things.ref(thing))
  const state = problem ? 'failed' : 'done'
  for (const step of runs.stepsOf(run.id)) {
    if (step.state === 'doing') runs.updateStep(step.id, present({ state, text: problem?.line }))
  }
  if (problem) runs.end(run.id, 'failed', { error: present({ ...problem, fix: 'Ask again.' }) })
  else runs.end(run.id, 'worked')
  events.emit({ kind: 'signals' })
}

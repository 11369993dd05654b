import { present } from '#packages/contracts'
import { inEngine, perEngine } from '#packages/engine'
import { pictures } from '#packages/media'
import { changed, studio } from '../state/studio.ts'
import type { StudioJob } from '../types/job.ts'
import { carryOut } from './carry-out.ts'
import { AGAIN_MS, endDone, endSkipped } from './end-job.ts'
import { JOBS, LANE_TYPES, laneOf } from './job-types.ts'
import { nextJob } from './next-job.ts'
import { openJobs } from './open-jobs.ts'
import { onPolicyChange, policy } from './policy.ts'
import { running, runningIn } from './running.ts'
import { trimEnded } from './trim-ended.ts'
import { watchPower } from './watch-power.ts'

/** Background jobs after which those that ended are trimmed: more at once would hold up the loop. */
const TRIM_EVERY = 100

const worker = perEngine(() => ({
  started: false,
  /** A look for jobs that fit comes after the work under way. */
  kicked: false,
  /** Another comes in a while. */
  kicksLater: false,
  /** Rests under way: meanwhile no heavy job starts. */
  rests: 0,
  /** Background jobs that ended since the last trim. */
  ended: 0,
}))

/** Has the queue look for jobs that fit, after the work under way. */
export function kick() {
  const state = worker()
  const { e, closed } = studio()
  if (state.kicked || closed.aborted) return
  state.kicked = true
  e.after(0, 'studio: starting jobs', () => {
    state.kicked = false
    if (state.started && !closed.aborted) startWhatFits()
  })
}

function kickLater() {
  const state = worker()
  if (state.kicksLater) return
  state.kicksLater = true
  studio().e.after(AGAIN_MS, 'studio: starting jobs', () => {
    state.kicksLater = false
    kick()
  })
}

/** Queues again what a stop cut off, and starts working. The engine’s close ends it. */
export function startWorker() {
  const { e } = studio()
  takeUpAgain()
  trimEnded([...LANE_TYPES.user, ...LANE_TYPES.light, ...LANE_TYPES.heavy])
  pictures().pace(policy().qos)
  onPolicyChange(() => {
    pictures().pace(policy().qos)
    changed('processing')
    kick()
  })
  e.runs.onEnded(({ id, state }) => {
    if (state === 'stopped') inEngine(e, () => skipWaiting(id))
  })
  watchPower(openJobs().any)
  worker().started = true
  kick()
}

/** A job that was in work when the engine stopped runs again, unless what it makes is there. */
function takeUpAgain() {
  const { jobs } = studio()
  const open = openJobs()
  for (const job of jobs.all("status = 'running'")) {
    if (job.result) {
      endDone(job, job.result)
      open.remove(job)
    } else jobs.put({ ...job, status: 'queued', progress: 0 })
  }
}

/** Stop reaches the job that waits to do a run’s work, too. */
function skipWaiting(run: string) {
  const { jobs, closed } = studio()
  if (closed.aborted) return
  for (const type of LANE_TYPES.user.filter((type) => openJobs().count(type) > 0)) {
    const ofRun = "status = 'queued' and type = ? and json_extract(json, '$.run') = ?"
    for (const job of jobs.all(ofRun, [type, run])) {
      endSkipped(job, 'it was stopped')
      openJobs().remove(job)
    }
  }
}

function startWhatFits() {
  const limits = policy()
  const isAway = isWorkAway()
  if (isAway) kickLater()
  try {
    for (const lane of ['user', 'light', 'heavy'] as const) {
      if (isAway && lane !== 'user') break
      while (runningIn(lane).length < limits[lane]) {
        if (lane === 'heavy' && worker().rests > 0) break
        const job = nextJob(lane)
        if (!job) break
        const background = limits.qos && lane !== 'user' && job.priority > 0
        void work(begin(job), background)
      }
    }
  } catch (error) {
    kickLater()
    throw error
  }
}

/**
 * Whether the disk with the person’s work is unplugged. All that waits would be skipped then, as if its
 * files were gone for good; who asks for something is told at once.
 */
function isWorkAway(): boolean {
  try {
    studio().e.store.needWork()
    return false
  } catch {
    return true
  }
}

function begin(job: StudioJob): StudioJob {
  const { e, jobs } = studio()
  const started = e.store.now()
  const begun = jobs.put(
    present({ ...job, status: 'running', started, progress: 0, error: undefined }),
  )
  running().set(job.id, begun)
  return begun
}

/** Its place in the lane is free afterwards, whatever happens. */
async function work(job: StudioJob, background: boolean) {
  const { e, closed } = studio()
  try {
    const ms = await carryOut(job, background)
    if (closed.aborted) return
    if (ms !== undefined && laneOf(job) === 'heavy') restAfter(ms)
    trimSometimes(job)
  } catch (error) {
    if (!closed.aborted) e.log(`studio: the end of a job (${job.type}) wasn’t written`, error)
  } finally {
    if (running().delete(job.id)) openJobs().remove(job)
    kick()
  }
}

/** Leaves this computer in peace for a while, by how long it was busy. */
function restAfter(ms: number) {
  const { rest, restMaxMs } = policy()
  if (rest === 0) return
  const state = worker()
  state.rests++
  studio().e.after(Math.min(restMaxMs, ms * rest), 'studio: starting jobs', () => {
    state.rests--
    kick()
  })
}

/**
 * Fifty thousand photos leave two hundred thousand jobs, which would take the next start a second to
 * clear. What the person asked for stays in its item’s list until then.
 */
function trimSometimes({ type }: StudioJob) {
  const state = worker()
  if (JOBS[type].lane === 'user' || ++state.ended < TRIM_EVERY) return
  state.ended = 0
  trimEnded([...LANE_TYPES.light, ...LANE_TYPES.heavy])
}

import { library } from '../library/library.ts'
import { nameOf } from '../library/name-of.ts'
import { studio } from '../state/studio.ts'
import type { JobLine, JobType, Lane, StudioJob } from '../types/job.ts'
import type { ProcessingPolicy, ProcessingState } from '../types/processing.ts'
import { FIRST_READS, JOBS, LANE_TYPES } from './job-types.ts'
import { openJobs } from './open-jobs.ts'
import { isPaused, policy } from './policy.ts'
import { running, runningIn } from './running.ts'
import { samples } from './samples.ts'
import { timeLeft } from './time-left.ts'
import { freshPower } from './watch-power.ts'

/** Jobs of the window’s list, beside those in work. */
const MOST_QUEUED = 20
const MOST_ENDED = 40

/** What the queue does, and how long it may take. */
export async function processingState(): Promise<ProcessingState> {
  await freshPower()
  const limits = policy()
  const { mode, heldBy, slowedBy, idleBoost } = limits
  const runningCounts = countsOf((type) => inWork(type).length)
  const queued = countsOf((type) => openJobs().count(type) - inWork(type).length)
  const heavy = heavyLeft()
  const seconds = Object.values(heavy).reduce((sum, left) => sum + left, 0)
  const files = openJobs().files()
  const reads = FIRST_READS.reduce((sum, type) => sum + (queued[type] ?? 0), 0)

  return {
    mode,
    paused: isPaused(),
    heldBy,
    slowedBy,
    idleBoost,
    failed: studio().jobs.count("status = 'error'"),
    lanes: {
      user: laneState('user', limits),
      heavy: laneState('heavy', limits),
      light: laneState('light', limits),
    },
    queued,
    running: runningCounts,
    left: {
      videos: new Set(LANE_TYPES.heavy.flatMap((type) => openJobs().items(type))).size,
      files,
      mediaSeconds: Math.round(seconds),
    },
    etaSeconds: timeLeft({ heavy, reads, files }, samples(), limits),
    jobs: listedJobs().map(jobLine),
  }
}

function laneState(lane: Lane, limits: ProcessingPolicy) {
  return { running: runningIn(lane).length, limit: limits[lane] }
}

function inWork(type: JobType): StudioJob[] {
  return [...running().values()].filter((job) => job.type === type)
}

/** Of each type that has any. */
function countsOf(countOf: (type: JobType) => number): Partial<Record<JobType, number>> {
  const types = Object.keys(JOBS) as JobType[]
  return Object.fromEntries(
    types.map((type) => [type, countOf(type)] as const).filter(([, count]) => count > 0),
  )
}

/** Seconds of video that the open heavy jobs still have to go. */
function heavyLeft(): Partial<Record<JobType, number>> {
  const secondsOf = (item?: string) => library().get(item ?? '')?.seconds ?? 0
  const open = LANE_TYPES.heavy.filter((type) => openJobs().count(type) > 0)
  return Object.fromEntries(
    open.map((type) => {
      const all = openJobs()
        .items(type)
        .reduce((sum, item) => sum + secondsOf(item), 0)
      const done = inWork(type).reduce((sum, job) => sum + secondsOf(job.item) * job.progress, 0)
      return [type, all - done]
    }),
  )
}

function listedJobs(): StudioJob[] {
  const { jobs } = studio()
  const ended = ['done', 'error', 'skipped']
    .flatMap((status) => jobs.find('status = ?', [status], 'rowid desc', MOST_ENDED))
    .sort((one, other) => other.at - one.at)
  return [
    ...running().values(),
    ...jobs.find("status = 'queued'", [], 'rowid', MOST_QUEUED),
    ...ended.slice(0, MOST_ENDED),
  ]
}

function jobLine(job: StudioJob): JobLine {
  const { id, type, item, status, progress, error, at, result } = job
  const from = library().get(item ?? '')
  return {
    id,
    type,
    what: JOBS[type].words,
    item: item ?? null,
    name: from ? nameOf(from) : null,
    status,
    progress,
    error: error ?? null,
    at,
    result: result ?? null,
  }
}

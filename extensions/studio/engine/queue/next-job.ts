import { studio } from '../state/studio.ts'
import type { JobType, Lane, StudioJob } from '../types/job.ts'
import { handlers } from './handlers.ts'
import { FIRST_READS, LANE_TYPES, laneOf } from './job-types.ts'
import { anyOpen, openJobs } from './open-jobs.ts'
import { running, runningIn } from './running.ts'

/** The priority that a heavy job keeps after it was on the screen once. */
export const BOOSTED = 2

const ANY_PRIORITY = 1_000_000_000

/** A waiting job’s place in its lane: by priority, then by when it was first stored. */
interface Place {
  id: string
  priority: number
  row: number
}

/** The job of a lane that starts next, if one may. */
export function nextJob(lane: Lane): StudioJob | undefined {
  const { jobs } = studio()
  const most = lane === 'heavy' && anyOpen(FIRST_READS) ? BOOSTED : ANY_PRIORITY
  const places = LANE_TYPES[lane]
    .filter((type) => openJobs().count(type) > 0 && handlers().has(type) && mayStart(type))
    .flatMap((type) =>
      // Its index gives the first row at once, however many wait.
      jobs.sql<Place>(
        `select id, cast(priority as integer) as priority, rowid as row from @t
         where status = 'queued' and type = ? and cast(priority as integer) <= ?
           and (item is null or item not in (select value from json_each(?)))
         order by cast(priority as integer), rowid limit 1`,
        type,
        most,
        JSON.stringify(busyItems(type)),
      ),
    )
  const [first] = places.sort((one, other) => one.priority - other.priority || one.row - other.row)
  return first && (jobs.get(first.id) ?? undefined)
}

/** Duplicates are looked for once all fingerprints are there, by one at a time. */
function mayStart(type: JobType): boolean {
  if (type !== 'dedupe') return true
  const others = [...running().values()]
  return !anyOpen(['probe', 'hash']) && !others.some((job) => job.type === 'dedupe')
}

/** The items that a type of job leaves alone for now. */
function busyItems(type: JobType): string[] {
  // A photo’s fingerprint is taken of its thumbnail: beside it, the photo would be read twice at once.
  if (type === 'hash')
    return jobItemIds([...running().values()].filter((job) => job.type === 'thumb'))
  const lane = laneOf({ type })
  if (lane === 'light') return []
  // Two that write the same file would ruin it, and a video that is being changed isn’t read.
  return jobItemIds(lane === 'user' ? runningIn('user') : runningIn('user', 'heavy'))
}

function jobItemIds(jobs: StudioJob[]): string[] {
  return jobs.flatMap(({ item }) => item ?? [])
}

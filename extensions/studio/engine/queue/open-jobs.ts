import { perEngine } from '#packages/engine'
import { studio } from '../state/studio.ts'
import type { JobType, StudioJob } from '../types/job.ts'
import { FIRST_READS, LANE_TYPES } from './job-types.ts'

/** How many jobs are open for each item. */
type ItemCounts = Map<string, number>

/**
 * What waits or is in work, counted in memory: the queue asks several times a job, when a hundred
 * thousand wait too. Whoever adds or ends a job says so here.
 */
export const openJobs = perEngine(() => {
  const totals = new Map<JobType, number>()
  const files: ItemCounts = new Map()
  const items = new Map<JobType, ItemCounts>([
    ...FIRST_READS.map((type) => [type, files] as const),
    ...LANE_TYPES.heavy.map((type) => [type, new Map()] as const),
  ])

  function change({ type, item }: Pick<StudioJob, 'type' | 'item'>, by: 1 | -1) {
    totals.set(type, (totals.get(type) ?? 0) + by)
    if (item) changeCount(items.get(type), item, by)
  }

  function recount() {
    totals.clear()
    for (const counts of items.values()) counts.clear()
    // One text a type: a hundred thousand rows would hold up the start.
    const rows = studio().jobs.sql<{ type: JobType; total: number; ids: string | null }>(
      `select type, count(*) as total, group_concat(item, ' ') as ids from @t
       where status in ('queued', 'running') group by type`,
    )
    for (const { type, total, ids } of rows) {
      totals.set(type, total)
      const counts = items.get(type)
      for (const item of ids?.split(' ') ?? []) changeCount(counts, item, 1)
    }
  }

  recount()
  return {
    add: (job: StudioJob) => change(job, 1),
    remove: (job: StudioJob) => change(job, -1),
    /** After a change of many at once. */
    recount,
    count: (type: JobType) => totals.get(type) ?? 0,
    /** How many files have a first read open. */
    files: () => files.size,
    /** The items that have a job of a heavy type open. */
    items: (type: JobType) => [...(items.get(type)?.keys() ?? [])],
    any: () => [...totals.values()].some((total) => total > 0),
  }
})

/** Whether some job of these types waits or is in work. */
export function anyOpen(types: JobType[]): boolean {
  return types.some((type) => openJobs().count(type) > 0)
}

function changeCount(counts: ItemCounts | undefined, item: string, by: 1 | -1) {
  const after = (counts?.get(item) ?? 0) + by
  if (after > 0) counts?.set(item, after)
  else counts?.delete(item)
}

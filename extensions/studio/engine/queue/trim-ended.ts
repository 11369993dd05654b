import { studio } from '../state/studio.ts'
import type { JobType } from '../types/job.ts'

/** How many done and how many skipped jobs stay. Failed ones are all kept, to be tried again. */
const MOST_ENDED = 500

/** Forgets the jobs of these types that ended well, but for the last. */
export function trimEnded(types: JobType[]) {
  const { jobs } = studio()
  for (const status of ['done', 'skipped']) {
    jobs.run(
      `delete from @t where status = ? and +type in (select value from json_each(?)) and rowid <=
       (select rowid from @t where status = ? order by rowid desc limit 1 offset ?)`,
      status,
      JSON.stringify(types),
      status,
      MOST_ENDED,
    )
  }
}

import type { JobType, Lane, StudioJob } from '../types/job.ts'

/**
 * Each type of job: its lane, its priority (the lowest starts first) and what it does, in words. Of a
 * new file the thumbnail comes right after its facts, so that a dropped folder shows at once.
 */
export const JOBS: Record<JobType, { lane: Lane; priority: number; words: string }> = {
  split: { lane: 'user', priority: 0, words: 'Splitting into clips' },
  extract: { lane: 'user', priority: 0, words: 'Saving one clip' },
  join: { lane: 'user', priority: 0, words: 'Joining clips into one video' },
  render: { lane: 'user', priority: 0, words: 'Rendering a montage' },
  edit: { lane: 'user', priority: 0, words: 'Saving an edit' },
  tool: { lane: 'user', priority: 0, words: 'A quick tool' },
  thumb: { lane: 'light', priority: 2, words: 'Thumbnail' },
  probe: { lane: 'light', priority: 3, words: 'Reading the file' },
  hash: { lane: 'light', priority: 4, words: 'Fingerprint' },
  dedupe: { lane: 'light', priority: 5, words: 'Looking for duplicates' },
  dates: { lane: 'light', priority: 6, words: 'Reading dates' },
  scenes: { lane: 'heavy', priority: 4, words: 'Looking for hard cuts' },
  proxy: { lane: 'heavy', priority: 5, words: 'Preview loop' },
}

/** What a new file is read for first. Until then all else can wait. */
export const FIRST_READS: JobType[] = ['probe', 'thumb', 'hash']

export const LANE_TYPES: Record<Lane, JobType[]> = {
  user: typesOf('user'),
  light: typesOf('light'),
  heavy: typesOf('heavy'),
}

export function laneOf({ type }: Pick<StudioJob, 'type'>): Lane {
  return JOBS[type].lane
}

function typesOf(lane: Lane): JobType[] {
  return (Object.keys(JOBS) as JobType[]).filter((type) => JOBS[type].lane === lane)
}

import { downloads } from '../state/downloads.ts'
import type { FollowEvery, FollowRecord } from '../types/follow.ts'

const HOUR_MS = 60 * 60_000

const EVERY: Record<FollowEvery, number> = {
  hour: HOUR_MS,
  day: 24 * HOUR_MS,
  week: 7 * 24 * HOUR_MS,
}

/** Has a follow looked at from one interval after now on. */
export function schedule({ id, every }: FollowRecord) {
  const payload = { follow: id }
  downloads().e.jobs.schedule('downloads', 'downloads.follow', EVERY[every], payload, jobKey(id))
}

export function unschedule(follow: string) {
  downloads().e.jobs.cancel(jobKey(follow))
}

/** Whether its looks go on by themselves. */
export function isScheduled(follow: string): boolean {
  const state = downloads().e.jobs.get(jobKey(follow))?.state
  return state === 'due' || state === 'running'
}

/** Queues a look now, which ends the run; the job’s id. */
export function queueLook(follow: string, run: string): string {
  const payload = { follow, run }
  return downloads().e.jobs.add({ app: 'downloads', kind: 'downloads.check', payload, run }).id
}

function jobKey(follow: string) {
  return `downloads:follow:${follow}`
}

import { notBuilt } from '../state/not-built.ts'
import type { StudioJob } from '../types/job.ts'

/** Skips what waits for an item; answers how many jobs. The reason is that it is in the Trash. */
export function cancelItemJobs(item: string, reason?: string): number {
  return notBuilt('cancelItemJobs', item, reason)
}

/** Queues every failed job again; answers how many. */
export function retryFailed(): number {
  return notBuilt('retryFailed')
}

/** Has what waits for the items on screen done first; answers how many jobs. */
export function boostItems(items: string[]): number {
  return notBuilt('boostItems', items)
}

/** The person’s own work on an item that goes on or ended within a day, the latest first. */
export function itemJobs(item: string): StudioJob[] {
  return notBuilt('itemJobs', item)
}

/** How many files wait for their first reads or are being read. Counted in memory. */
export function filesInWork(): number {
  return notBuilt('filesInWork')
}

import { notBuilt } from '../state/not-built.ts'
import type { StudioJob } from '../types/job.ts'

/** Queues the render of a montage as it is now. The job ends the run. */
export function renderMontageJob(montage: string, run?: string): StudioJob {
  return notBuilt('renderMontageJob', montage, run)
}

/** Registers who renders them. */
export function registerMontages() {}

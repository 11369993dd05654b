import { perEngine } from '#packages/engine'
import type { Lane, StudioJob } from '../types/job.ts'
import { laneOf } from './job-types.ts'

/** The jobs in work as they are now, by id. */
export const running = perEngine(() => new Map<string, StudioJob>())

export function runningIn(...lanes: Lane[]): StudioJob[] {
  return [...running().values()].filter((job) => lanes.includes(laneOf(job)))
}

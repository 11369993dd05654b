import { perEngine } from '#packages/engine'
import type { JobHandler, JobType } from '../types/job.ts'

/** Who does the work of each type. A job whose type has nobody waits. */
export const handlers = perEngine(() => new Map<JobType, JobHandler>())

export function registerHandler<Type extends JobType>(type: Type, handler: JobHandler<Type>) {
  // The queue gives a handler the jobs of its own type alone.
  handlers().set(type, handler as unknown as JobHandler)
}

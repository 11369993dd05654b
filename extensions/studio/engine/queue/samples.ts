import { perEngine } from '#packages/engine'
import type { JobType } from '../types/job.ts'

/** A background job that ended well, by which the time left is reckoned. */
export interface Sample {
  type: JobType
  /** How long it took. */
  ms: number
  /** How long its video or sound plays; 0 for a photo. */
  seconds: number
}

const MOST = 400

export const samples = perEngine((): Sample[] => [])

export function addSample(sample: Sample) {
  const list = samples()
  list.push(sample)
  if (list.length > MOST) list.shift()
}

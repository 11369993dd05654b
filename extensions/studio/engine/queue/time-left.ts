import type { JobType, Lane } from '../types/job.ts'
import type { ProcessingPolicy } from '../types/processing.ts'
import { LANE_TYPES, laneOf } from './job-types.ts'
import type { Sample } from './samples.ts'

/** Seconds of video that a heavy job gets through in one, until it is known. */
const USUAL_SPEED = 6
const USUAL_LIGHT_SECONDS = 0.3

export interface WorkLeft {
  /** Seconds of video that the open heavy jobs still have to go, where there is one. */
  heavy: Partial<Record<JobType, number>>
  /** First reads that wait. */
  reads: number
  /** Files that have such a read waiting or in work. */
  files: number
}

/** Seconds until the background work is done; null when nothing tells how fast it goes. */
export function timeLeft(
  { heavy, reads, files }: WorkLeft,
  samples: readonly Sample[],
  policy: Pick<ProcessingPolicy, Lane | 'rest'>,
): number | null {
  const speeds = new Map(LANE_TYPES.heavy.map((type) => [type, speedOf(type, samples)]))
  const isKnown = [...speeds.values()].some((speed) => speed !== undefined)
  const onlyReads = Object.keys(heavy).length === 0 && files > 0
  if (!isKnown && !onlyReads) return null

  const heavySeconds = LANE_TYPES.heavy
    .map((type) => (heavy[type] ?? 0) / (speeds.get(type) ?? USUAL_SPEED))
    .reduce((sum, seconds) => sum + seconds, 0)
  const lightSeconds = reads * lightSecondsOf(samples)
  return Math.round(
    (heavySeconds * (1 + policy.rest)) / (policy.heavy || 1) + lightSeconds / (policy.light || 1),
  )
}

function speedOf(type: JobType, samples: readonly Sample[]): number | undefined {
  const last = samples.filter((sample) => sample.type === type && sample.seconds > 0).slice(-20)
  if (last.length < 2) return undefined
  const speed = (sumSamples(last, 'seconds') * 1000) / sumSamples(last, 'ms')
  // So slow a computer still gets there.
  return Math.max(0.1, Math.round(speed * 10) / 10)
}

function lightSecondsOf(samples: readonly Sample[]): number {
  const last = samples
    .filter((sample) => laneOf(sample) === 'light' && !['dedupe', 'dates'].includes(sample.type))
    .slice(-50)
  return last.length > 0 ? sumSamples(last, 'ms') / last.length / 1000 : USUAL_LIGHT_SECONDS
}

function sumSamples(samples: Sample[], field: 'ms' | 'seconds'): number {
  return samples.reduce((sum, sample) => sum + sample[field], 0)
}

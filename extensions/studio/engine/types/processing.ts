import type { JobLine, JobType, Lane } from './job.ts'

export type Pace = 'quiet' | 'balanced' | 'fast'

export interface ProcessingSettings {
  mode: Pace
  /** Jobs at once, but in the quiet pace. */
  heavyJobs: number
  lightJobs: number
  encoder: VideoEncoder
}

export type VideoEncoder = 'videotoolbox' | 'x264'

export type Heat = 'nominal' | 'fair' | 'serious' | 'critical'

export interface PowerReading {
  onBattery: boolean
  lowPower: boolean
  thermal: Heat
  /** Percent. */
  cpuSpeedLimit: number | null
  idleSeconds: number | null
  at: number
}

export type HeldBy = 'user' | 'thermal' | 'lowpower' | 'battery'

/** How much background work may be done now. */
export interface ProcessingPolicy extends Record<Lane, number> {
  mode: Pace
  /** Background programs let all others go first. */
  qos: boolean
  /** After a heavy job the lane rests for this share of the job’s time … */
  rest: number
  /** … but never longer. */
  restMaxMs: number
  heldBy: HeldBy | null
  slowedBy: 'thermal' | null
  idleBoost: boolean
}

/** What the window shows of the work, and `studio.background` sums up. */
export interface ProcessingState
  extends Pick<ProcessingPolicy, 'mode' | 'heldBy' | 'slowedBy' | 'idleBoost'> {
  paused: boolean
  failed: number
  lanes: Record<Lane, { running: number; limit: number }>
  queued: Partial<Record<JobType, number>>
  running: Partial<Record<JobType, number>>
  left: { videos: number; files: number; mediaSeconds: number }
  etaSeconds: number | null
  jobs: JobLine[]
}

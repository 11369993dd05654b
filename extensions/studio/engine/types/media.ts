import type { Segment } from './item.ts'

export interface ProbeFacts {
  /** Pixels as shown, upright. */
  width: number | null
  height: number | null
  /** Seconds. */
  duration: number | null
  codec: string | null
  fps: number | null
  takenAt: number | null
}

export interface SoundFacts {
  seconds?: number
  codec?: string
}

export interface FrameFacts {
  /** 30 when nothing is known. */
  fps: number
  frames: number
  /** Seconds; 0 when unknown. */
  duration: number
}

/** [seconds, score from 0 to 1], in order. */
export type SceneScore = [time: number, score: number]

/** A video’s, under its item’s id. */
export interface ScenesRow {
  id: string
  scores: SceneScore[]
}

export type Steadying = 'light' | 'medium' | 'strong'
export type Turn = 0 | 90 | 180 | 270

/** What `encodeRanges` does to a video besides leaving parts out. */
export interface RangeOptions {
  mute?: boolean
  /** With `zoom` no black edges are left. */
  stabilize?: { level: Steadying; zoom: boolean }
  /** Clockwise, before `flip`. */
  rotate?: Turn
  /** Left to right. */
  flip?: boolean
}

export interface ExportedClip extends Segment {
  /** Absolute. */
  file: string
}

/** One picture or stretch of a montage; of a photo only the length counts. */
export interface MontagePart extends Segment {
  /** Absolute. */
  file: string
  kind: 'image' | 'video'
}

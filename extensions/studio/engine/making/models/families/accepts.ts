import type { Accept, AcceptLimits, PrepSpec } from '../../types/model.ts'
import type { InputRole } from '../../types/records.ts'

export const FRAMES: InputRole[] = ['first_frame', 'last_frame']
export const FIRST: InputRole[] = ['first_frame']
export const REFERENCE: InputRole[] = ['reference']
export const SOURCE: InputRole[] = ['source']

interface MediaOptions extends AcceptLimits {
  min?: number
}

export function words(min: 0 | 1, maxChars?: number): Accept {
  return { kind: 'text', roles: [], min, max: 1, limits: maxChars ? { maxChars } : {} }
}

export function photos(roles: InputRole[], max: number, options: MediaOptions = {}): Accept {
  const { min = 0, ...limits } = options
  return { kind: 'image', roles, min, max, limits: { formats: ['jpeg'], maxMB: 4, ...limits } }
}

export function clips(roles: InputRole[], max: number, options: MediaOptions = {}): Accept {
  const { min = 0, ...limits } = options
  return { kind: 'video', roles, min, max, limits: { formats: ['mp4'], maxMB: 4, ...limits } }
}

export function sounds(roles: InputRole[], max: number, options: MediaOptions = {}): Accept {
  const { min = 0, ...limits } = options
  return { kind: 'audio', roles, min, max, limits: { formats: ['mp3'], ...limits } }
}

/** The whole numbers from one to the other, both included. */
export function range(from: number, to: number): number[] {
  return Array.from({ length: to - from + 1 }, (_, at) => from + at)
}

/** How inputs are fitted, by what they are for. */
export const PREP = {
  frames: { maxEdge: 1920, minEdge: 300, aspectRange: [0.4, 2.5] },
  edited: { maxEdge: 2048 },
  lookedAt: { maxEdge: 1024 },
  listening: { kbps: 64, rate: 16_000, chunkSeconds: 600 },
} as const satisfies Record<string, NonNullable<PrepSpec['image'] | PrepSpec['audio']>>

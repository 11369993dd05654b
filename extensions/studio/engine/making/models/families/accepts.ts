import type { Accept, AcceptLimits } from '../../types/model.ts'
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

export function sounds(roles: InputRole[], max: number, limits: AcceptLimits = {}): Accept {
  return { kind: 'audio', roles, min: 0, max, limits: { formats: ['mp3'], ...limits } }
}

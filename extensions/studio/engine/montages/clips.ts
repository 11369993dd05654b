import { notBuilt } from '../state/not-built.ts'
import type { Montage, MontageClip } from '../types/montage.ts'

/** Clips of whole items, less those that are still being read, which are counted. */
export function usableClips(items: string[]): { clips: MontageClip[]; skipped: number } {
  return notBuilt('usableClips', items)
}

/** In seconds. */
export function lengthOf({ clips }: Pick<Montage, 'clips'>): number {
  return clips.reduce((seconds, clip) => seconds + clip.out - clip.in, 0)
}

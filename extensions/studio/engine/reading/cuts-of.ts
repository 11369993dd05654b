import { studio } from '../state/studio.ts'
import type { LibraryItem } from '../types/item.ts'
import { computeCuts } from './cuts.ts'

/** A video’s own hard cuts; undefined until it was looked at. */
export function cutsOf({ id, seconds = 0 }: LibraryItem, threshold?: number): number[] | undefined {
  const scenes = studio().scenes.get(id)
  return scenes ? computeCuts(scenes.scores, seconds, threshold) : undefined
}

import { notHereYet } from '../not-here-yet.ts'
import type { SpacesHandle } from '../types.ts'

/** Fills the emptied index from the folders. */
export function rebuild(_handle: SpacesHandle): void {
  notHereYet('rebuild')
}

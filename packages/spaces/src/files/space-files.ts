import { notHereYet } from '../not-here-yet.ts'
import type { SpaceFiles, SpacesHandle } from '../types.ts'

/** The spaces’ folders and their index. It holds no state: make it wherever it is needed. */
export function spaceFiles(_handle: SpacesHandle): SpaceFiles {
  return notHereYet('spaceFiles')
}

import { notHereYet } from './not-here-yet.ts'
import type { SpaceReadsDeps, Spaces } from './types.ts'

export function spaceReads(_deps: SpaceReadsDeps): Spaces {
  return notHereYet('spaceReads')
}

import type { Space } from '#packages/spaces'
import { notHereYet } from '../not-here-yet.ts'
import type { SpaceList, SpaceView } from '../types.ts'

export function list(): SpaceList {
  return notHereYet('list')
}

export function spaceOf(_space: Space): SpaceView {
  return notHereYet('spaceOf')
}

import { notBuilt } from '../not-built.ts'
import type { LighterTarget } from '../types/changes.ts'

/** The triangles that a model of so many is made to have. */
export function targetOf(target: LighterTarget, triangles: number): number {
  return notBuilt('targetOf', target, triangles)
}

/** How long that takes. */
export function secondsFor(triangles: number): number {
  return notBuilt('secondsFor', triangles)
}

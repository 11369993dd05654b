import type { Thing } from '#packages/contracts'
import type { Claim } from '#packages/spaces'
import { notHereYet } from '../not-here-yet.ts'

/** Every claim, whether or not its thing is still there. */
export function claimsOf(_space: string): Claim[] {
  return notHereYet('claimsOf')
}

/** The claims whose things are there. */
export function held(_space: string): { claim: Claim; thing: Thing }[] {
  return notHereYet('held')
}

/** The spaces that claim a thing. */
export function spacesOf(_thing: string): string[] {
  return notHereYet('spacesOf')
}

/** Gives the things that are there, claimed now or before. */
export function claim(_space: string, _things: string[], _run?: string): Thing[] {
  return notHereYet('claim')
}

/** False when the space didn’t have it. */
export function unclaim(_space: string, _thing: string): boolean {
  return notHereYet('unclaim')
}

/** The ids of held things: those only this space claims, and those that others claim too. */
export function split(_space: string): { only: string[]; shared: string[] } {
  return notHereYet('split')
}

import type { Thing } from '#packages/contracts'
import { type Claim, claimId } from '#packages/spaces'
import { changed, spaces } from '../bound.ts'
import { foundations } from '../sources/foundations.ts'
import { rowOrThrow, touch } from './spaces.ts'

/*
 * A space holds other apps’ things by claiming them. A thing stays in its app, and several spaces
 * can claim the same one.
 */

/** Every claim, whether or not its thing is still there. */
export function claimsOf(space: string): Claim[] {
  return spaces().files.claims.all('space = ?', [space])
}

/** The claims whose things are there. */
export function held(space: string): { claim: Claim; thing: Thing }[] {
  const { things } = spaces().e
  return claimsOf(space).flatMap((claim) => {
    const thing = things.get(claim.thing)
    return thing ? [{ claim, thing }] : []
  })
}

/** The spaces that claim a thing. */
export function spacesOf(thing: string): string[] {
  const claims = spaces().files.claims.sql<{ space: string }>(
    'select space from @t where thing = ?',
    thing,
  )
  return claims.map(({ space }) => space)
}

/** Gives the things that are there, claimed now or before. */
export function claim(space: string, things: string[], run?: string): Thing[] {
  rowOrThrow(space)
  const { e, files } = spaces()
  const there = [...new Set(things)].filter((thing) => e.things.get(thing))
  if (there.length === 0) return []

  const { sources } = foundations()
  const at = e.store.now()
  for (const thing of there) {
    const id = claimId(space, thing)
    if (files.claims.get(id)) continue
    files.claims.put({ id, space, thing, at })
    sources.claim(space, thing, run)
  }
  touch(space)
  changed(space)
  return there.flatMap((thing) => e.things.get(thing) ?? [])
}

/** False when the space didn’t have it. */
export function unclaim(space: string, thing: string): boolean {
  if (!dropClaim(space, thing)) return false
  touch(space)
  changed(space)
  return true
}

/** Unclaims without a word of it. */
export function dropClaim(space: string, thing: string): boolean {
  const { claims } = spaces().files
  const id = claimId(space, thing)
  if (!claims.get(id)) return false
  claims.del(id)
  foundations().sources.unclaim(space, thing)
  return true
}

/** The ids of held things: those only this space claims, and those that others claim too. */
export function split(space: string): { only: string[]; shared: string[] } {
  const things = held(space).map(({ thing }) => thing.id)
  const isShared = (thing: string) => spacesOf(thing).some((other) => other !== space)
  return {
    only: things.filter((thing) => !isShared(thing)),
    shared: things.filter(isShared),
  }
}

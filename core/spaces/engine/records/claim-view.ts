import { present, type Thing } from '#packages/contracts'
import type { ClaimView } from '../types.ts'
import { isShared, spacesOf } from './claims.ts'
import { row } from './spaces.ts'

/** A thing as one space shows it, with the others that claim it. */
export function claimView(thing: Thing, space: string): ClaimView {
  // Lists of things come without their spaces.
  const claiming = spacesOf(thing.id)
  const others = claiming.filter((other) => other !== space).flatMap((other) => row(other) ?? [])
  return present<ClaimView>({
    ...thing,
    spaces: claiming,
    also: others.map(({ id, name }) => ({ id, name })),
    stays: isShared(thing, space) || undefined,
  })
}

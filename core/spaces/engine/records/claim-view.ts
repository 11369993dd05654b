import type { Thing } from '#packages/contracts'
import type { ClaimView } from '../types.ts'
import { row } from './spaces.ts'

/** A thing as one space shows it, with the others that claim it. */
export function claimView(thing: Thing, space: string): ClaimView {
  const others = thing.spaces.filter((other) => other !== space)
  return { ...thing, also: others.flatMap((other) => named(other)) }
}

function named(space: string) {
  const found = row(space)
  return found ? [{ id: found.id, name: found.name }] : []
}

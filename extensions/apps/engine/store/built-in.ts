import type { Identity } from '#packages/engine'
import { apps } from '../bound.ts'
import { CARDS } from './cards.ts'
import { installedHere, isOwn, neededBy } from './extensions-here.ts'

/** Our own extensions in the store’s order: as their cards stand, then as the engine loaded them. */
export function builtIn(): Identity[] {
  const ours = apps().e.known.extensions.filter(({ id }) => !isOwn(id) && !installedHere(id))
  const withCard = Object.keys(CARDS).flatMap((card) => ours.filter(({ id }) => id === card))
  return [...new Set([...withCard, ...ours])]
}

/** Ids of what one of them works with. */
export function worksOf(id: string): string[] {
  const works = CARDS[id] ?? []
  return [...works, ...neededBy(id, works)]
}

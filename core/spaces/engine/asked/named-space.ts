import { missing } from '#packages/contracts'
import type { SpaceRow } from '#packages/spaces'
import { find } from '../records/spaces.ts'

/** The space that a function’s input names by its id or its name; throws a 404. */
export function namedSpace(named: string): SpaceRow {
  const space = find(named)
  if (!space) throw missing(`There’s no space called “${named}”.`)
  return space
}

/** What a person calls the space that an input names; as it is named where there is none. */
export function spaceWords(named: string): string {
  return find(named)?.name ?? named
}

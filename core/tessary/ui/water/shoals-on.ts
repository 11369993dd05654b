import type { Friend, Group } from '../views.ts'
import { flatAt, type Place } from './flat.ts'
import { shoalOf } from './shoals.ts'

/** The groups that have two islands or more on the water, with the places of these. */
export function shoalsOn(
  groups: readonly Group[],
  islands: readonly { friend: Friend; plot: number }[],
): { id: string; places: Place[] }[] {
  const shoals = shoalOf(
    groups
      .filter(({ state }) => state === 'in')
      .map(({ id, since, members, asked = [] }) => ({
        id,
        since,
        handles: [...members, ...asked].map(({ handle }) => handle),
      })),
  )
  const byGroup = Map.groupBy(islands, ({ friend }) => shoals.get(friend.handle))
  return [...byGroup].flatMap(([id, group]) =>
    id !== undefined && group.length > 1
      ? { id, places: group.map(({ plot }) => flatAt(plot)) }
      : [],
  )
}

import type { ViewStore } from '#packages/engine'

/** Tells whether something is new to the person, by its id and time; their own never is. */
export function freshness({ story, seen }: ViewStore) {
  const fresh = story.filter((item) => item.fresh)
  const ids = new Set(fresh.map(({ id }) => id))
  const earliest = Math.min(...fresh.map(({ at }) => at))
  return (id: string, at: number, isYou = false): true | undefined => {
    if (isYou) return undefined
    return ids.has(id) || (seen === null ? at >= earliest : at > seen) || undefined
  }
}

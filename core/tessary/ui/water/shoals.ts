/** A group of this person’s, with the handles of the others in it or asked into it. */
export interface Shoal {
  id: string
  since: number
  handles: readonly string[]
}

/** By handle: the group that an island is drawn with, which is the first that they came into. */
export function shoalOf(groups: readonly Shoal[]): Map<string, string> {
  const oldestLast = groups.toSorted((a, b) => b.since - a.since || (a.id < b.id ? 1 : -1))
  return new Map(oldestLast.flatMap(({ id, handles }) => handles.map((handle) => [handle, id])))
}

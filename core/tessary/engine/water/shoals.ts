/** A group of this person’s, with the handles of the others in it or asked into it. */
export interface Shoal {
  id: string
  since: number
  handles: readonly string[]
}

/** By handle: the group that each island is drawn with. */
export function shoalOf(_groups: readonly Shoal[]): Map<string, string> {
  throw new Error('not here yet')
}

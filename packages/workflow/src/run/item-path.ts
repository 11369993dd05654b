/** Where in its loops a step stands: the index in each, the outermost first. */
export type ItemPath = readonly number[]

/** The key of a step or loop at one item. */
export function keyAt(id: string, path: ItemPath): string {
  return path.length > 0 ? `${id}#${path.join('#')}` : id
}

/** The path as records keep it: absent outside loops. */
export function itemOf(path: ItemPath): number[] | undefined {
  return path.length > 0 ? [...path] : undefined
}

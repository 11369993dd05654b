/**
 * Packs items in order into lists whose JSON takes at most that many bytes. One that is bigger goes
 * alone; no items give one empty list.
 */
export function slices<T>(items: readonly T[], room: number): T[][] {
  const lists: T[][] = [[]]
  let size = 0
  for (const item of items) {
    const bytes = Buffer.byteLength(JSON.stringify(item)) + 1
    const last = lists.at(-1) ?? []
    if (last.length > 0 && size + bytes > room) {
      lists.push([item])
      size = bytes
    } else {
      last.push(item)
      size += bytes
    }
  }
  return lists
}

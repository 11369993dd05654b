import { isRecord } from '#packages/contracts'

/** The most characters of JSON that a record keeps of one value. */
const DATA_CHARS = 64_000

/**
 * What a run’s records keep of a value: all of it when it is small, else as many of its items as
 * fit after halving them again and again, else nothing. `more` is how many items were left out.
 */
export function keptData(value: unknown): { data?: unknown; more?: number } {
  const items = isRecord(value) ? value.items : value
  if (!Array.isArray(items)) return jsonLength(value) <= DATA_CHARS ? { data: value } : {}

  const withItems = (some: unknown[]) => (isRecord(value) ? { ...value, items: some } : some)
  const room = DATA_CHARS - jsonLength(withItems([]))
  if (room < 0) return {}

  const most = countThatFits(items, room)
  let count = items.length
  while (count > most) count = Math.floor(count / 2)
  if (count === items.length) return { data: value }
  return count > 0 ? { data: withItems(items.slice(0, count)), more: items.length - count } : {}
}

/** How many of the first items fit. Each is written once, and none after the first too many. */
function countThatFits(items: readonly unknown[], characters: number): number {
  let left = characters
  for (const [index, item] of items.entries()) {
    const comma = index > 0 ? 1 : 0
    // In a list of its own, as an item that JSON doesn’t know is written as null there.
    left -= jsonLength([item]) - '[]'.length + comma
    if (left < 0) return index
  }
  return items.length
}

/** What can’t be written as JSON is longer than any limit. */
function jsonLength(value: unknown): number {
  try {
    return JSON.stringify(value)?.length ?? 0
  } catch {
    return Number.POSITIVE_INFINITY
  }
}

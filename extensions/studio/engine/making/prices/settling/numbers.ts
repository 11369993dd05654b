/** `most` holds where the two limits cross. */
export function clamp(value: number, least: number, most: number): number {
  return Math.min(most, Math.max(least, value))
}

/** The listed number that is nearest, the smaller of two; the wish itself when none is listed. */
export function nearest(list: readonly number[], wish: number): number {
  const distance = (value: number) => Math.abs(value - wish)
  const [first = wish] = list.toSorted((a, b) => distance(a) - distance(b) || a - b)
  return first
}

/** Lengths in words: "4–12", "5, 10". */
export function spanText(list: readonly number[]): string {
  const [first = 0, second = 0] = list
  const isEven = list.every((value, at) => value === first + at * (second - first))
  return list.length > 2 && isEven ? `${first}–${list.at(-1)}` : list.join(', ')
}

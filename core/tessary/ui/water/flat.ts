/** A place on the flat water, where this person’s own island stands at 0, 0. */
export type Place = readonly [x: number, z: number]

export function dist(a: Place, b: Place): number {
  return Math.hypot(a[0] - b[0], a[1] - b[1])
}

export function placeFrom(from: Place, angle: number, far: number): Place {
  return [from[0] + Math.cos(angle) * far, from[1] + Math.sin(angle) * far]
}

/*
 * Each friend’s island stands on a plot: a whole number that is kept, and always means the same
 * place. So what is written here can’t change once somebody has friends.
 */

/** The fixed places around the middle, in cells of the water’s grid. */
const YET_PLACES: readonly Place[] = [
  [1, 0],
  [0, 1],
  [-1, 0],
  [0, -1],
  [1, 1],
  [-1, 1],
  [-1, -1],
  [1, -1],
  [2, 0],
  [0, 2],
  [-2, 0],
  [0, -2],
]
const CELL = 7

/** How many fixed places there are. The plots from here on lie on a spiral around them. */
export const DARK = YET_PLACES.length

/** The fixed places in the order in which new friends get them: not all on one side. */
export const FRIEND_ORDER: readonly number[] = [0, 2, 1, 3, 4, 6, 5, 7, 8, 10, 9, 11]

/** The sides of an island on which another can stand, from the one that looks away. */
export const SIDES: readonly number[] = [0, 1, -1, 2, -2, 3].map((side) => (side * Math.PI) / 3)
const BESIDE = 6.4

/** From here on a plot’s number tells which plot it stands beside, and on which side. */
const FIRST_BESIDE = 1_000_000

const GOLDEN_ANGLE = 2.39996

export function isPlot(value: unknown): value is number {
  return Number.isSafeInteger(value) && Number(value) >= 0
}

export function isFixed(plot: number): boolean {
  return plot < DARK
}

/** May be too large for a plot: ask `isPlot`. */
export function besidePlot(plot: number, side: number): number {
  return FIRST_BESIDE + plot * SIDES.length + side
}

function besideOf(plot: number): { of: number; side: number } | undefined {
  if (plot < FIRST_BESIDE) return undefined
  const number = plot - FIRST_BESIDE
  return { of: Math.floor(number / SIDES.length), side: number % SIDES.length }
}

/** Where a plot is. */
export function flatAt(plot: number): Place {
  const cell = YET_PLACES[plot]
  if (cell) return [cell[0] * CELL, cell[1] * CELL]
  const beside = besideOf(plot)
  if (!beside) return placeFrom([0, 0], plot * GOLDEN_ANGLE, 14 + (plot - DARK) * 0.9)
  const base = flatAt(beside.of)
  const outwards = Math.atan2(base[1], base[0])
  return placeFrom(base, outwards + (SIDES[beside.side] ?? 0), BESIDE)
}

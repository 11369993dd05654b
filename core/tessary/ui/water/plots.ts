import {
  besidePlot,
  DARK,
  dist,
  FRIEND_ORDER,
  flatAt,
  isFixed,
  isPlot,
  type Place,
  SIDES,
} from './flat.ts'
import { type Land, landOn, shoreGap, YOUR_LAND } from './lands.ts'

/** The least way from the middle to a plot that isn’t a fixed place. */
const YOURS = 7
/** The least way between two islands. */
const CLEAR = 6
/** Islands stand beside each other up to here. */
const NEAR = 7.5

const FIXED = Array.from({ length: DARK }, (_, plot) => plot)

/** The plot for a new island; near that one when it is given. */
export function nextPlot(taken: readonly number[], near?: number): number {
  if (!isPlot(near)) return FRIEND_ORDER.find((plot) => isFree(plot, taken)) ?? ringNext(taken)
  if (isFree(near, taken)) return near
  const free = FIXED.filter((plot) => isFree(plot, taken))
  return nearestTo(flatAt(near), free) ?? ringNext(taken)
}

/** The first free plot past the fixed places. The spiral always leads out of what is taken. */
function ringNext(taken: readonly number[]): number {
  let plot = DARK
  while (!isFree(plot, taken)) plot++
  return plot
}

/** Whether an island can stand there: off all others, and off the fixed places even when empty. */
export function isFree(plot: number, taken: readonly number[]): boolean {
  if (!isPlot(plot) || taken.includes(plot)) return false
  const land = landOn(plot)
  if (!isFixed(plot)) {
    if (dist(land.at, YOUR_LAND.at) < YOURS || shoreGap(land, YOUR_LAND) < 0) return false
    if (!FIXED.every((fixed) => isClear(land, landOn(fixed)))) return false
  }
  return taken.every((other) => !isPlot(other) || isClear(land, landOn(other)))
}

function isClear(a: Land, b: Land): boolean {
  return dist(a.at, b.at) >= CLEAR && shoreGap(a, b) >= 0
}

/** A free plot beside any of a group’s, as near the first of them as can be. */
export function plotBeside(taken: readonly number[], plots: readonly number[]): number {
  const group = plots.filter(isPlot)
  const [first] = group
  if (first === undefined) return nextPlot(taken)
  const sides = group.flatMap((plot) => SIDES.map((_, side) => besidePlot(plot, side)))
  const candidates = new Set([...sides, ...FIXED.filter((plot) => isBesideAny(plot, group))])
  const free = [...candidates].filter((plot) => isFree(plot, taken))
  return nearestTo(flatAt(first), free) ?? nextPlot(taken, first)
}

function isBesideAny(plot: number, others: readonly number[]): boolean {
  if (others.includes(plot)) return false
  const place = flatAt(plot)
  return others.some((other) => dist(place, flatAt(other)) <= NEAR)
}

/** Of two plots as near, the lower. */
function nearestTo(place: Place, plots: readonly number[]): number | undefined {
  // Rounded, since sines and cosines leave places that are as near a hair apart.
  const far = (plot: number) => Math.round(dist(place, flatAt(plot)) * 1e6)
  return plots.toSorted((a, b) => far(a) - far(b) || a - b)[0]
}

/**
 * The plots of a group’s people, in their order, once they are brought together around the one at
 * `stay`. Whoever stands beside the others already keeps their plot.
 */
export function groupPlots(taken: readonly number[], plots: readonly number[], stay = 0): number[] {
  const together = [...plots]
  const busy = [...taken, ...plots]
  const placed: number[] = []
  const members = [...plots.entries()]
  members.sort(([a], [b]) => Number(b === stay) - Number(a === stay))
  for (const [member, stood] of members) {
    const stays = placed.length === 0 || isBesideAny(stood, placed)
    if (!stays) {
      busy.splice(busy.indexOf(stood), 1)
      together[member] = plotBeside(busy, placed)
      busy.push(together[member])
    }
    placed.push(together[member] ?? stood)
  }
  return together
}

/** The plot on which the k-th island stood before plots were kept. */
export function plotBefore(k: number): number {
  return FRIEND_ORDER[k] ?? k
}

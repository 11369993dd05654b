import { besidePlot, DARK, dist, flatAt, isPlot, type Place, SIDES } from './flat.ts'
import { type Land, reachAt, YOUR_LAND } from './lands.ts'
import { isFree } from './plots.ts'

/** The part of the water that is drawn: its upper left corner and its size, in the water’s units. */
export interface Frame {
  x: number
  z: number
  wide: number
  high: number
}

/** Room for an island and its name. */
const MARGIN = 4
/** A few friends stand in as much water as many. */
const LEAST: Place = [11.5, 5]
/** So far out the spiral is looked through for a place to put an island. */
const SPIRAL = 60

/** All islands, with one’s own in the middle from side to side. */
export function frameOf(places: readonly Place[]): Frame {
  const [leastX, leastZ] = LEAST
  const x = Math.max(leastX, ...places.map(([at]) => Math.abs(at) + MARGIN))
  const up = Math.max(leastZ, ...places.map(([, at]) => MARGIN - at))
  const down = Math.max(leastZ, ...places.map(([, at]) => MARGIN + at))
  return { x: -x, z: -up, wide: 2 * x, high: up + down }
}

const POINTS = 72

/** An island’s shore as an SVG path around its own middle; `out` steps away from it. */
export function shorePath(land: Land, out = 0): string {
  const points = Array.from({ length: POINTS }, (_, k) => {
    const angle = (k / POINTS) * 2 * Math.PI
    const far = reachAt(land, angle) + out
    return `${(Math.cos(angle) * far).toFixed(2)} ${(Math.sin(angle) * far).toFixed(2)}`
  })
  return `M${points.join('L')}Z`
}

/** The free plot nearest to a place; one’s own island and the others’ are in its way. */
export function plotNear(place: Place, taken: readonly number[]): number | undefined {
  const beside = taken.flatMap((plot) => SIDES.map((_, side) => besidePlot(plot, side)))
  const others = Array.from({ length: DARK + SPIRAL }, (_, plot) => plot)
  return [...others, ...beside.filter(isPlot)]
    .map((plot) => ({ plot, far: dist(flatAt(plot), place) }))
    .sort((a, b) => a.far - b.far)
    .find(({ plot }) => isFree(plot, taken))?.plot
}

export const YOURS = YOUR_LAND

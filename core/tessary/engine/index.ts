import { defineEngine, inEngine } from '#packages/engine'
import { AREAS } from './areas.ts'
import { joinAreas } from './join-areas.ts'
import { start, stop } from './start.ts'
import { tessary } from './tessary.ts'

/** How the Tessary starts and stops, and what it answers at the door. */
export const engine = defineEngine({
  routes(door, e) {
    const n = inEngine(e, tessary)
    n.app = door
    n.on = joinAreas(n, AREAS)
    for (const area of AREAS) area.routes?.(door, n)
  },
  start: () => start(tessary(), AREAS),
  stop: () => stop(tessary()),
})

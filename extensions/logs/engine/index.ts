import { defineEngine } from '#packages/engine'

/** Wired up as its parts arrive. */
export const engine = defineEngine({})

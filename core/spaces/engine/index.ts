import { defineEngine } from '#packages/engine'
import { start } from './start.ts'

/** Wired up as its parts arrive. */
export const engine = defineEngine({ start })

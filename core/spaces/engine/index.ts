import { defineEngine } from '#packages/engine'
import { clear } from './records/remove.ts'
import { start } from './start.ts'

/** Wired up as its parts arrive. */
export const engine = defineEngine({ start, reset: clear })

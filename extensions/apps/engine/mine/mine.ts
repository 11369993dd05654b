import { perEngine } from '#packages/engine'
import { notBuilt } from '../not-built.ts'
import type { Mine } from '../types/mine.ts'

/**
 * The person’s own extensions of the engine in hand: kept, read, run and watched. The first use
 * starts nothing.
 */
export const mineOf = perEngine((): Mine => notBuilt('mineOf'))

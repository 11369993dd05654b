import { perEngine } from '#packages/engine'
import { notBuilt } from '../not-built.ts'
import type { Making } from '../types/making.ts'

/** Makes the person’s extensions in the engine in hand, one turn at a time in each. */
export const makingOf = perEngine((): Making => notBuilt('makingOf'))

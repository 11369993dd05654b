import { inEngine, perEngine } from '../per-engine.ts'
import type { Engine } from '../types/engine.ts'

const works = perEngine(() => new Set<() => Promise<unknown>>())
const ends = perEngine(() => ({ begun: false }))

/** Has work done before an engine is closed, while it still answers all calls. */
export function beforeEnd(e: Engine, work: () => Promise<unknown>) {
  inEngine(e, works).add(work)
}

/**
 * Has the extensions of an engine save what they have, and its agents write down how far they came.
 * Lasts 2.5 seconds at most.
 */
export async function endWork(e: Engine) {
  inEngine(e, ends).begun = true
  await Promise.allSettled([...inEngine(e, works)].map((work) => work()))
}

/** Whether the engine is about to close: what stops from now on was stopped by that. */
export const isEnding = (e: Engine) => inEngine(e, ends).begun

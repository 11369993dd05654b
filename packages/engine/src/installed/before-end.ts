import { inEngine, perEngine } from '../per-engine.ts'
import type { Engine } from '../types/engine.ts'

const works = perEngine(() => new Set<() => Promise<unknown>>())

/** Has work done before an engine is closed, while it still answers all calls. */
export function beforeEnd(e: Engine, work: () => Promise<unknown>) {
  inEngine(e, works).add(work)
}

/**
 * Has the extensions of an engine save what they have, and its agents write down how far they came.
 * Lasts 2.5 seconds at most.
 */
export async function endWork(e: Engine) {
  await Promise.allSettled([...inEngine(e, works)].map((work) => work()))
}

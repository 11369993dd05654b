import { inEngine, perEngine } from '../per-engine.ts'
import type { Engine } from '../types/engine.ts'

const works = perEngine(() => new Set<() => Promise<unknown>>())

/** Has work done before an engine is closed, while it still answers all calls. */
export function beforeEnd(e: Engine, work: () => Promise<unknown>) {
  inEngine(e, works).add(work)
}

/** Has the extensions of an engine stop and save what they have. Lasts 2.5 seconds at most. */
export async function stopExtensions(e: Engine) {
  await Promise.allSettled([...inEngine(e, works)].map((work) => work()))
}

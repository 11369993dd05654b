import { notBuilt } from '../not-built.ts'
import type { GlbFacts } from '../types/model.ts'

/** What the JSON of a GLB tells, read without its data; undefined when it is none. */
export function glbFacts(bytes: Uint8Array): GlbFacts | undefined {
  return notBuilt('glbFacts', bytes)
}

import type { IdSource } from '#packages/store/light.ts'
import { notBuilt } from '../not-built.ts'

/** The same bytes in the same order for the same seed. */
export function seededIds(seed: string): IdSource {
  return notBuilt('seededIds', seed)
}

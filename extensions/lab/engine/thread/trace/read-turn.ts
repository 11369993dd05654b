import type { SessionEntry } from '#packages/sessions'
import { notBuilt } from '../../not-built.ts'
import type { InspectedTurn } from '../../types/trace.ts'

/** A turn from its trace and the session’s entries; `whole` adds texts, inputs and results. */
export function read(
  key: string,
  n: number,
  entries: readonly SessionEntry[],
  whole = false,
): InspectedTurn | undefined {
  return notBuilt('a turn for the inspector', key, n, entries, whole)
}

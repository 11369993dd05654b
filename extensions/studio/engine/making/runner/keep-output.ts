import type { ThingRef } from '#packages/contracts'
import { notBuilt } from '../../state/not-built.ts'

/** Moves a result into the Library, or onto the Stash; undefined for what has no file. */
export async function keepOutput(
  id: string,
  { stash = false, shelf }: { stash?: boolean; shelf?: string } = {},
): Promise<ThingRef | undefined> {
  return notBuilt('keeping results', id, stash, shelf)
}

import type { Card } from '#packages/contracts'
import type { Space } from '#packages/spaces'
import { notHereYet } from '../not-here-yet.ts'
import type { Removed } from '../types.ts'

/** To the trash; with `content` for good, with the things that only it claims. */
export async function remove(
  _space: Space,
  _content: boolean,
  _call?: (name: string, input: Record<string, unknown>) => Promise<Card>,
): Promise<Removed> {
  return notHereYet('remove')
}

/** Undefined when it isn’t in the trash. */
export async function restore(_id: string): Promise<Space | undefined> {
  return notHereYet('restore')
}

/** The reset: nothing of Spaces is left. */
export function clear(): void {
  notHereYet('clear')
}

import { notHereYet } from '../not-here-yet.ts'
import type { AddedSources, TypedSource } from '../types.ts'

/** `byPress`: by the person’s own press, which alone may add a link to their own network. */
export async function addSources(
  _space: string,
  _sources: TypedSource[],
  _options: { run?: string; byPress: boolean },
): Promise<AddedSources> {
  return notHereYet('addSources')
}

import type { FunctionContext, FunctionResult } from '#packages/contracts'
import type { Space } from '#packages/spaces'
import { spaceCard } from '../asked/space-card.ts'
import { changed } from '../bound.ts'
import { touch } from '../records/spaces.ts'
import { foundations } from '../sources/foundations.ts'
import { sourceIn } from './source-in.ts'

export function removeFrom(
  space: Pick<Space, 'id' | 'name'>,
  source: string,
  { run }: FunctionContext,
): FunctionResult {
  const { id, kind, address, title } = sourceIn(space, source)
  foundations().sources.remove(space.id, id, run.id)
  touch(space.id)
  changed(space.id)
  // What adding it again takes.
  const removed = { kind, address, title }
  return spaceCard(space, `Removed “${title}” from ${space.name}`, { removed })
}

import { missing } from '#packages/contracts'
import type { Space } from '#packages/spaces'
import { foundations } from '../sources/foundations.ts'
import type { SourceView } from '../types.ts'

/** A source of the space, but none that stands for a claimed thing; throws a 404. */
export function sourceIn({ id, name }: Pick<Space, 'id' | 'name'>, source: string): SourceView {
  const match = foundations()
    .sources.list(id)
    .find((each) => each.id === source)
  if (!match) throw missing(`${name} has no such source.`)
  return match
}

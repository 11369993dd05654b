import type { SourceRow } from '../../engine/types.ts'

/** By their groups, in the order that the engine gives these; within one as they were. */
export function inGroups(sources: readonly SourceRow[]): SourceRow[] {
  return sources.toSorted(
    ({ group: one }, { group: other }) => one.order - other.order || one.id.localeCompare(other.id),
  )
}

import type { SourceRow } from '../../engine/types.ts'

export interface SourceGroup {
  group: SourceRow['group']
  /** Newest first. */
  rows: SourceRow[]
}

/** The groups in the order that the engine gives them. */
export function groupSources(sources: readonly SourceRow[]): SourceGroup[] {
  const byGroup = Map.groupBy(sources, ({ group }) => group.id)
  return [...byGroup.values()]
    .flatMap((rows) => (rows[0] ? { group: rows[0].group, rows } : []))
    .sort(
      ({ group: one }, { group: other }) =>
        one.order - other.order || one.name.localeCompare(other.name),
    )
}

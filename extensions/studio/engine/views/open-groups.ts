import { library } from '../library/library.ts'
import { shown } from '../library/shown.ts'
import { studio } from '../state/studio.ts'
import type { DuplicateGroup, OpenDuplicates } from '../types/duplicates.ts'
import type { LibraryItem } from '../types/item.ts'

/**
 * The groups of duplicates that nobody has decided on, in the order they were stored. Of their members
 * only those that the grid shows count: with the best one hidden or in the Trash, the grid would show
 * none of the others. A group that has fewer than two of them is none.
 */
export function openGroups(): OpenDuplicates[] {
  return studio()
    .dups.all("status = 'open'")
    .flatMap((group) => withMembers(group) ?? [])
}

function withMembers({ id, kind, similarity, members: ids }: DuplicateGroup) {
  const members = membersOf({ members: ids })
  const best = bestOf(members)
  return best && members.length > 1 ? { id, kind, similarity, members, keep: best.id } : undefined
}

/** Those that the grid shows, in the group’s order. */
export function membersOf({ members }: Pick<DuplicateGroup, 'members'>): LibraryItem[] {
  return members.flatMap((id) => library().get(id) ?? []).filter(shown)
}

/** The one to keep: the most pixels, then the largest file, then the one that was there first. */
export function bestOf(members: LibraryItem[]): LibraryItem | undefined {
  const [best] = members.toSorted(
    (one, other) =>
      pixelsOf(other) - pixelsOf(one) || (other.bytes ?? 0) - (one.bytes ?? 0) || one.at - other.at,
  )
  return best
}

function pixelsOf({ width = 0, height = 0 }: LibraryItem): number {
  return width * height
}

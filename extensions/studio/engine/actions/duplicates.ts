import { notBuilt } from '../state/not-built.ts'
import type { OpenDuplicates } from '../types/duplicates.ts'

export function duplicateGroups(): OpenDuplicates[] {
  return notBuilt('duplicateGroups')
}

/** Keeps these members, or the one suggested, and moves the others to the Trash. */
export async function resolveDuplicates(
  group: string,
  keep: string[],
): Promise<{ kept: string[]; trashed: string[] }> {
  return notBuilt('resolveDuplicates', group, keep)
}

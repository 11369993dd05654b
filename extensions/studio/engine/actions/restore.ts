import { library } from '../library/library.ts'
import { restoreItem } from '../pipeline/trash.ts'
import { changed } from '../state/studio.ts'

/** Brings items back from the Trash; answers those that came. It fails when none could. */
export async function restore(items: string[]): Promise<string[]> {
  const restored: string[] = []
  const failures: unknown[] = []
  for (const id of items) {
    if (library().get(id)?.state !== 'trash') continue
    try {
      await restoreItem(id)
      restored.push(id)
    } catch (error) {
      failures.push(error)
    }
  }
  changed('items')
  changed('dups')
  if (restored.length === 0 && failures.length > 0) throw failures[0]
  return restored
}

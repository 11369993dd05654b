import { setImmediate as nextTurn } from 'node:timers/promises'
import type { RunHandle } from '#packages/contracts'
import { library } from '../library/library.ts'
import { trashItem } from '../pipeline/trash.ts'
import { studio } from '../state/studio.ts'

/** Items that go before the engine answers others. */
const AT_A_TIME = 10

/** Moves items to the Trash, until the run is stopped; answers those that went. It fails when none could. */
export async function trashItems(
  items: string[],
  { stopped }: Pick<RunHandle, 'stopped'>,
): Promise<string[]> {
  const { e, closed } = studio()
  const trashed: string[] = []
  const failures: unknown[] = []
  for (const [index, id] of items.entries()) {
    if (index % AT_A_TIME === 0) await nextTurn()
    if (closed.aborted || stopped()) break
    const item = library().get(id)
    if (!item || item.state === 'trash') continue
    try {
      await trashItem(id)
      trashed.push(id)
    } catch (error) {
      e.log(`studio: ${id} couldn’t be moved to the Trash`, error)
      failures.push(error)
    }
  }
  if (trashed.length === 0 && failures.length > 0) throw failures[0]
  return trashed
}

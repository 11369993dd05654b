import { setImmediate as nextTurn } from 'node:timers/promises'
import { library } from '../library/library.ts'
import { studio } from '../state/studio.ts'
import type { LibraryItem } from '../types/item.ts'

interface Move {
  /** Asked at its turn: thousands take a while. */
  concerns(item: LibraryItem): boolean
  move(id: string): Promise<void>
  /** Whether somebody pressed Stop. */
  stopped?(): boolean
}

/** Items that are moved before the engine answers others. */
const AT_A_TIME = 10

/** Moves items one by one; answers those that went. It fails when none could. */
export async function moveItems(
  items: string[],
  { concerns, move, stopped = () => false }: Move,
): Promise<string[]> {
  const { e, closed } = studio()
  const moved: string[] = []
  const failures: unknown[] = []
  for (const [index, id] of items.entries()) {
    if (index % AT_A_TIME === 0) await nextTurn()
    if (closed.aborted || stopped()) break
    const item = library().get(id)
    if (!item || !concerns(item)) continue
    try {
      await move(id)
      moved.push(id)
    } catch (error) {
      e.log(`studio: ${id} couldn’t be moved`, error)
      failures.push(error)
    }
  }
  if (moved.length === 0 && failures.length > 0) throw failures[0]
  return moved
}

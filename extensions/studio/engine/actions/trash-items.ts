import { trashItem } from '../pipeline/trash.ts'
import { moveItems } from './move-items.ts'

/** Moves items to the Trash; answers those that went. It fails when none could. */
export async function trashItems(items: string[], stopped?: () => boolean): Promise<string[]> {
  return moveItems(items, { concerns: ({ state }) => state !== 'trash', move: trashItem, stopped })
}

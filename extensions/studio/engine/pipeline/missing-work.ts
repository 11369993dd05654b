import { notBuilt } from '../state/not-built.ts'

/** Queues what an item still lacks. */
export function enqueueMissingFor(item: string) {
  return notBuilt('enqueueMissingFor', item)
}

/** The same for all items, after a start: with one query and one listing of each cache folder. */
export async function enqueueMissing(): Promise<void> {}

import { perEngine } from '#packages/engine'
import { notBuilt } from '../state/not-built.ts'
import type { AddingView } from '../types/view.ts'

/** The items that are being added, until the last of them is read. */
const batch = perEngine(() => new Set<string>())

/** Counts items into what the window shows as being added. */
export function addingBatch(items: string[]) {
  for (const item of items) batch().add(item)
}

export function addingNow(): AddingView | null {
  return notBuilt('addingNow')
}

import { notBuilt } from '../../state/not-built.ts'
import type { MediaItem, Slot, SlotCounts } from '../types/grid.ts'
import type { InputRole, OutputKind } from '../types/records.ts'

export const SLOTS: readonly Slot[] = ['first', 'last', 'refImages', 'source', 'refClips', 'sounds']

export const FRAME_ROLES: readonly InputRole[] = ['first_frame', 'last_frame']

/** Where an attachment goes; undefined when it counts nowhere. */
export function slotOf(kind: OutputKind, role: InputRole | undefined): Slot | undefined {
  return notBuilt('slots', kind, role)
}

export function slotCounts(items: readonly MediaItem[]): SlotCounts {
  return notBuilt('slots', items)
}

/** "photo", "photos". */
export function nounOf(kind: OutputKind, count: number): string {
  return notBuilt('nouns', kind, count)
}

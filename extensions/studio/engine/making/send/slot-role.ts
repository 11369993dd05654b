import { notBuilt } from '../../state/not-built.ts'
import type { MakingPart } from '../types/grid.ts'
import type { ModelEntry } from '../types/model.ts'
import type { InputRole } from '../types/records.ts'

/** What an attachment is for that was dropped on a slot of the composer. */
export function slotRole(
  part: MakingPart,
  slot: string | undefined,
  entry?: ModelEntry,
): InputRole | undefined {
  return notBuilt('slots', part, slot, entry)
}

import { resolveSlot, sectionDef } from '../rules/sections.ts'
import type { MakingPart, Slot } from '../types/grid.ts'
import type { ModelEntry } from '../types/model.ts'
import type { InputRole } from '../types/records.ts'

const ROLES: Partial<Record<Slot, InputRole>> = {
  first: 'first_frame',
  last: 'last_frame',
  source: 'source',
}

/** What an attachment is for that was dropped on a slot of the composer. */
export function slotRole(
  part: MakingPart,
  slot: string | undefined,
  entry?: ModelEntry,
): InputRole | undefined {
  const section = part.section && sectionDef(part.section)
  if (!section || !slot) return undefined
  const slotDef = section.slots.find(({ label }) => label === slot)
  const model = {
    tasks: entry?.tasks.map(({ task }) => task) ?? [],
    modes: entry?.video?.modes ?? [],
  }
  if (slotDef) return ROLES[resolveSlot(section, slotDef, model)] ?? 'reference'
  // A slot of another name, as agents write it, is the section’s own frame.
  return ['photo', 'startEnd'].includes(section.id) ? 'first_frame' : 'reference'
}

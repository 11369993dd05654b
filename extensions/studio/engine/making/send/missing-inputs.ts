import { inWords } from '#packages/contracts'
import { sectionDef } from '../rules/sections.ts'
import { nounOf } from '../rules/slots.ts'
import type { MakingPart, MediaItem } from '../types/grid.ts'

/**
 * What a part of the video maker is about and wasn’t attached: the model would make another video from
 * the words alone, and charge for it.
 */
export function missingInputs(
  part: Pick<MakingPart, 'section'>,
  items: readonly MediaItem[],
): string | undefined {
  const section = part.section && sectionDef(part.section)
  if (!section) return undefined
  const core = section.slots.filter((slot) => slot.core)
  const attached = (kind: MediaItem['kind']) => items.filter((item) => item.kind === kind).length
  if (section.anyCore) {
    return core.some(({ kind }) => attached(kind) > 0) ? undefined : 'Attach a reference first'
  }

  const needs = [...Map.groupBy(core, ({ kind }) => kind)]
  if (needs.every(([kind, slots]) => attached(kind) >= slots.length)) return undefined
  const things = needs.map(([kind, { length }]) =>
    length === 1 ? `a ${nounOf(kind, 1)}` : `${length} ${nounOf(kind, length)}`,
  )
  return `Attach ${inWords(things)} first`
}

import { mediaInto } from '../state/media-into.ts'
import { notBuilt } from '../state/not-built.ts'
import type { ConversionPlan, Place, PlaceChoice } from '../types/conversion.ts'

/** Where a result of this source goes. */
export function intoFor(
  plan: Pick<ConversionPlan, 'into' | 'media'>,
  source: string,
  choice: PlaceChoice = mediaInto(),
): Place {
  return notBuilt('intoFor', plan, source, choice)
}

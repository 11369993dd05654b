import type { Place } from '../types/conversion.ts'

const WORDS: Record<Place, string> = {
  library: 'in your Library',
  beside: 'beside the original',
  work: 'in Your work › Convert',
}

export const placeWords = (into: Place) => WORDS[into]

/** Of a batch. */
export function placesWords(places: Place[]): string {
  const [into, ...others] = new Set(places)
  if (!into || others.length > 0) return 'each where it belongs'
  return into === 'beside' ? 'beside the originals' : WORDS[into]
}

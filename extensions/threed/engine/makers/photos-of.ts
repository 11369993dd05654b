import type { MakeAsk } from '../types/makers.ts'

/** The photos of an ask in their order, each once. */
export function photosOf({ photo = '', photos = [] }: MakeAsk): string[] {
  return [...new Set([photo, ...photos])].filter(Boolean)
}

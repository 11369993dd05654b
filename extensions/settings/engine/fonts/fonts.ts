import type { FontsHere, OpenFontState } from '#packages/contracts'
import { notHereYet } from '../not-here-yet.ts'

/** The fonts of the engine in hand. */
export function fontsOf(): {
  here(): Promise<FontsHere>
  get(id: string): OpenFontState
  file(id: string, name: string): string | undefined
} {
  return notHereYet('fontsOf')
}

/** Takes up the queued fetches. */
export function handleFonts(): void {
  notHereYet('handleFonts')
}

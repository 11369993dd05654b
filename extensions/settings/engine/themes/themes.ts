import type { Theme } from '#packages/contracts'
import { notHereYet } from '../not-here-yet.ts'
import type { ThemesView } from '../types.ts'

export async function themes(): Promise<ThemesView> {
  return notHereYet('themes')
}

/** The theme in use on this computer. */
export function themeInUse(): Theme {
  return notHereYet('themeInUse')
}

/** The person’s own theme; throws for the Tessary’s own and for what isn’t there. */
export function own(_id: string): Theme {
  return notHereYet('own')
}

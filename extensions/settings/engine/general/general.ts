import { notHereYet } from '../not-here-yet.ts'
import type { GeneralChange, GeneralPage } from '../types.ts'

export async function general(): Promise<GeneralPage> {
  return notHereYet('general')
}

/** Answers what was changed, in words. */
export function setGeneral(_change: GeneralChange): string {
  return notHereYet('setGeneral')
}

import { notBuilt } from '../state/not-built.ts'
import type { PageInfo } from '../types/info.ts'
import type { Subtitle } from '../types/read.ts'

/** The language of this computer’s texts: "de". */
export function personLanguage(): string {
  return notBuilt('personLanguage')
}

/** Those in the wanted language first, then the English ones. */
export function subtitlesOf(info: PageInfo, want = personLanguage()): Subtitle[] {
  return notBuilt('subtitlesOf', info, want)
}

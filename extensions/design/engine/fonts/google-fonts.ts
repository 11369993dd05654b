import type { FontsPair } from '../types/folder.ts'

export interface GoogleHit {
  family: string
  category: string
  /** How many there are. */
  styles: number
  variable: boolean
  arabic: boolean
}

export function searchGoogle(
  _cacheFolder: string,
  _words: string,
  _limit = 40,
): Promise<GoogleHit[]> {
  throw new Error('not here yet')
}

/** Brings a family into the design’s `fonts/`; answers the files’ paths and its own spelling. */
export function addGoogle(
  _cacheFolder: string,
  _folder: string,
  _pair: FontsPair,
  _family: string,
): Promise<{ files: string[]; family: string }> {
  throw new Error('not here yet')
}

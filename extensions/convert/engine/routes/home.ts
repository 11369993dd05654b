import { ended, working } from '../conversions/records.ts'
import { pandocLine } from '../documents/pandoc-line.ts'
import { mediaInto } from '../state/media-into.ts'
import type { Conversion, PlaceChoice } from '../types/conversion.ts'

/** All that the screen shows. */
export interface ConvertHome {
  /** Those at work, then those that ended, the newest first. */
  conversions: Conversion[]
  into: PlaceChoice
  line?: string
}

export function home(): ConvertHome {
  return { conversions: [...working(), ...ended()], into: mediaInto(), line: pandocLine() }
}

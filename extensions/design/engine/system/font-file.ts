export interface FaceReading {
  family: string
  /** "400", or "100 900" for a variable font. */
  weight: string
  style: 'normal' | 'italic'
}

/** What a font file says of itself; undefined when it can’t be read. */
export function readFont(_bytes: Uint8Array): FaceReading | undefined {
  throw new Error('not here yet')
}

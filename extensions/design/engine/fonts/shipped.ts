import type { FontFace, FontFamily } from '../types/folder.ts'

export interface ShippedFamily {
  family: string
  role: NonNullable<FontFamily['role']>
  faces: FontFace[]
}

/** The families that come with Design. */
export function shipped(): ShippedFamily[] {
  throw new Error('not here yet')
}

export function shippedOf(_name: string): ShippedFamily | undefined {
  throw new Error('not here yet')
}

/** The path of a shipped font file. */
export function shippedFile(_name: string): string | undefined {
  throw new Error('not here yet')
}

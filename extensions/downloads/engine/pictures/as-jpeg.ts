import { notBuilt } from '../state/not-built.ts'

/** Pixels of width that a picture has at most; it is at most twice as high. */
export const WIDE = 960

export interface KeptPicture {
  bytes: Uint8Array
  width: number
  height: number
}

/** Upright, never enlarged, on black. Rejects what doesn’t decode. */
export async function asJpeg(bytes: Uint8Array): Promise<KeptPicture> {
  return notBuilt('asJpeg', bytes)
}

import { pictures } from '#packages/media'
import { pictureSizeIn } from '#packages/os'

/** Pixels of width that a picture has at most; it is at most twice as high. */
export const WIDE = 960

export interface KeptPicture {
  bytes: Uint8Array
  width: number
  height: number
}

/** Upright, never enlarged, on black. Rejects what doesn’t decode. */
export async function asJpeg(bytes: Uint8Array): Promise<KeptPicture> {
  const jpeg = await pictures().bytes(bytes, {
    fit: { width: WIDE, height: 2 * WIDE },
    onto: '#000000',
    format: 'jpeg',
    quality: 85,
  })
  const size = pictureSizeIn(jpeg)
  if (!size) throw new Error('it came out without a size')
  return { bytes: jpeg, width: size.w, height: size.h }
}

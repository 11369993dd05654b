import { openPicture } from './open-picture.ts'

/** In base64. Weighed as ffmpeg weighs the colours of a video, so that the two can be compared. */
export async function greyLevels(source: string, size: { width: number; height: number }) {
  const { picture } = await openPicture(source)
  const pixels = await picture
    .resize(size.width, size.height, { fit: 'fill' })
    .flatten({ background: '#ffffff' })
    .toColourspace('srgb')
    .raw()
    .toBuffer()
  const levels = Buffer.alloc(size.width * size.height)
  for (const at of levels.keys()) {
    const [red = 0, green = 0, blue = 0] = pixels.subarray(at * 3)
    levels[at] = Math.round(0.299 * red + 0.587 * green + 0.114 * blue)
  }
  return levels.toString('base64')
}

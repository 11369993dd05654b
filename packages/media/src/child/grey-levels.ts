import { openPicture } from './open-picture.ts'

/** In base64. */
export async function greyLevels(source: string, size: { width: number; height: number }) {
  const { picture } = await openPicture(source)
  const levels = await picture
    .resize(size.width, size.height, { fit: 'fill' })
    .flatten()
    .toColourspace('b-w')
    .raw()
    .toBuffer()
  return levels.toString('base64')
}

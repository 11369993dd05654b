import type { Platform } from '../platform/types.ts'

/** A small picture of a file as a data address; null when none can be made. */
export async function thumbnailOf(
  platform: Pick<Platform, 'thumbnail' | 'shrinkPicture'>,
  path: string,
  side: number,
): Promise<string | null> {
  // Linux makes none for us, and then a picture is made smaller.
  const png = await platform
    .thumbnail(path, side)
    .catch(() => platform.shrinkPicture(path, side))
    .catch(() => undefined)
  return png ? `data:image/png;base64,${png.toString('base64')}` : null
}

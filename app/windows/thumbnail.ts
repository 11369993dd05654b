import { stat } from 'node:fs/promises'
import { extname } from 'node:path'
import type { Platform } from '../platform/types.ts'

/** What the platform can make smaller itself. */
const PICTURES = ['.png', '.jpg', '.jpeg']

/** It reads such a file whole, and all windows wait for that. */
const MOST_BYTES = 50_000_000

/** A small picture of a file as a data address; null when none can be made. */
export async function thumbnailOf(
  platform: Pick<Platform, 'thumbnail' | 'shrinkPicture'>,
  path: string,
  side: number,
): Promise<string | null> {
  // Linux makes none for us, and then a picture is made smaller.
  const png = await platform
    .thumbnail(path, side)
    .catch(async () => ((await isPicture(path)) ? platform.shrinkPicture(path, side) : undefined))
    .catch(() => undefined)
  return png ? `data:image/png;base64,${png.toString('base64')}` : null
}

async function isPicture(path: string) {
  if (!PICTURES.includes(extname(path).toLowerCase())) return false
  // Of one that isn’t there the platform makes none.
  const file = await stat(path).catch(() => undefined)
  return !file || (file.isFile() && file.size <= MOST_BYTES)
}

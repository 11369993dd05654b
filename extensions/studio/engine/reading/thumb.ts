import { copyFile, stat } from 'node:fs/promises'
import { type PictureChange, pictures } from '#packages/media'
import { madeOnce, writeWhole } from '../state/make-once.ts'
import { previewPath, thumbPath } from '../state/paths.ts'
import type { MediaKind } from '../types/item.ts'
import type { MediaWork } from '../types/job.ts'
import { firstWay } from './first-way.ts'
import { atMost, writeFrame } from './write-frame.ts'

/** Behind what is transparent, as tools do: a black logo would be lost on black. */
const PAPER = '#ffffff'

const THUMB: PictureChange = {
  fit: { width: 480, height: 960 },
  onto: PAPER,
  format: 'jpeg',
  quality: 78,
}

const PREVIEW: PictureChange = {
  fit: { width: 2048, height: 2048 },
  onto: PAPER,
  format: 'jpeg',
  quality: 85,
}

/** For a picture that came with an item: it was chosen to be looked at. */
const COVER: PictureChange = {
  fit: { width: 640, height: 1280 },
  onto: '#000000',
  format: 'jpeg',
  quality: 85,
}

/** The widest that stays as it is. */
const THUMB_KEEP = 720

/** Writes an item’s thumbnail. `seconds` is a video’s length. */
export async function makeThumb(
  file: string,
  kind: MediaKind,
  item: string,
  seconds = 0,
  work: MediaWork = {},
): Promise<void> {
  if (kind !== 'video') return writePicture(file, thumbPath(item), THUMB, work)
  // Many films begin black.
  const at = Math.min(1, seconds / 10)
  const frame = { at, filter: atMost(480) }
  await writeWhole(thumbPath(item), (out) => writeFrame(file, out, frame, work))
}

/** Writes it from the picture that came with the item. */
export async function thumbFromPicture(picture: string, item: string): Promise<void> {
  const { format, orientation, width } = await pictures().facts(picture)
  if (format === 'jpeg' && orientation === 1 && width <= THUMB_KEEP) {
    await writeWhole(thumbPath(item), (out) => copyFile(picture, out))
  } else {
    await pictures().write(picture, thumbPath(item), COVER)
  }
}

/** Writes an item’s large still preview, unless there is one of the file as it is; answers its path. */
export async function makePreview(file: string, item: string): Promise<string> {
  // Unlike the time of its content, nobody can set the time at which a file was last changed.
  const { ctimeMs } = (await stat(file).catch(() => undefined)) ?? {}
  return madeOnce(previewPath(item), (out) => writePicture(file, out, PREVIEW), ctimeMs)
}

/** By ffmpeg where the picture can’t be read otherwise. */
async function writePicture(
  file: string,
  out: string,
  change: PictureChange,
  work: MediaWork = {},
) {
  const frame = { at: 0, filter: atMost(change.fit?.width ?? 0) }
  await firstWay<unknown>(work.signal, [
    () => pictures().write(file, out, change, work.signal),
    () => writeWhole(out, (draft) => writeFrame(file, draft, frame, work)),
  ])
}

import { readFile, stat } from 'node:fs/promises'
import { basename, isAbsolute } from 'node:path'
import { ATTACH_BYTES, ATTACH_MOST, badInput, PHOTO_SIDE } from '#packages/contracts'
import { safeName, typeOfFile } from '#packages/os'
import { TOO_MANY } from './attachments.ts'
import { TOO_BIG } from './bytes-of.ts'

/** A file of a chat message that is written here. */
export interface GoingFile {
  name: string
  /** A media type. */
  type: string
  bytes: Uint8Array
}

const PHOTO = /^image\/(jpeg|png|webp|avif|heic|heif|tiff)$/

/** A photo is read whole before it is made smaller. */
const PHOTO_BYTES = 64 * 1024 * 1024

/** Few bytes can stand for so many more that they fill the memory as they are unpacked. */
const MOST_PIXELS = 200_000_000

/** A file as it goes: photos are made smaller first. */
export async function goingOf(name: string, type: string, bytes: Uint8Array): Promise<GoingFile> {
  const original = { name: safeName(name.trim() || 'from this device', 100), type, bytes }
  const small = PHOTO.test(type) ? await smaller(bytes) : undefined
  const file = small && small.length <= bytes.length ? asJpeg(original.name, small) : original
  if (file.bytes.length === 0) throw badInput(`${file.name} is empty.`)
  if (file.bytes.length > ATTACH_BYTES) throw badInput(TOO_BIG)
  return file
}

/** The same for files that the window names by their absolute paths. */
export async function goingFromPaths(paths: unknown): Promise<GoingFile[]> {
  if (paths === undefined || paths === null) return []
  if (!isPaths(paths)) throw badInput('Files come as their places on this device.')
  if (paths.length > ATTACH_MOST) throw badInput(TOO_MANY)

  const files: GoingFile[] = []
  for (const path of paths) {
    const name = basename(path)
    const type = typeOfFile(path)
    const file = await stat(path).catch(() => undefined)
    if (!file?.isFile()) throw badInput(`${name} isn’t on this device any more.`)
    if (file.size > (PHOTO.test(type) ? PHOTO_BYTES : ATTACH_BYTES)) throw badInput(TOO_BIG)
    files.push(await goingOf(name, type, await readFile(path)))
  }
  return files
}

function isPaths(paths: unknown): paths is string[] {
  return Array.isArray(paths) && paths.every((path) => typeof path === 'string' && isAbsolute(path))
}

/** Undefined for what is no picture, or none that can be read here. */
async function smaller(photo: Uint8Array): Promise<Uint8Array | undefined> {
  try {
    // Loaded with the first photo: it brings a big library.
    const { default: sharp } = await import('sharp')
    return await sharp(photo, { limitInputPixels: MOST_PIXELS, failOn: 'error' })
      .autoOrient()
      .resize(PHOTO_SIDE, PHOTO_SIDE, { fit: 'inside', withoutEnlargement: true })
      .flatten({ background: 'white' })
      .jpeg({ quality: 85 })
      .toBuffer()
  } catch {
    return undefined
  }
}

function asJpeg(name: string, bytes: Uint8Array): GoingFile {
  return { name: `${name.replace(/\.[A-Za-z0-9]+$/, '')}.jpg`, type: 'image/jpeg', bytes }
}

import { type Stats, statSync } from 'node:fs'
import { basename, extname, isAbsolute } from 'node:path'
import { badInput, TessaryError } from '#packages/contracts'
import { platformWords, shownPath } from '#packages/os'
import type { DroppedFile } from '../types.ts'

/** What models and helpers see. */
const SEEN = ['.png', '.jpg', '.jpeg', '.gif', '.webp']
const PICTURES = [...SEEN, '.heic', '.heif', '.avif', '.tif', '.tiff', '.bmp']

/** Bytes, each of which a model is paid for. The themes of editors have some ten thousand. */
const BIGGEST_THEME = 250_000

export interface Dropped {
  picture?: DroppedFile
  file?: DroppedFile
}

/** The picture and the theme file that came with a request. */
export function droppedIn(body: Record<string, unknown>): Dropped {
  const picture = dropped(body.picture, 'picture')
  const file = dropped(body.file, 'file')
  const image = picture ?? (file && PICTURES.includes(endingOf(file)) ? file : undefined)
  if (image && !SEEN.includes(endingOf(image))) {
    throw new TessaryError('That file isn’t a picture.', {
      fix: 'Drop a PNG, JPEG, GIF or WebP.',
      status: 400,
    })
  }
  const read = file === image ? undefined : file
  if (read && (statOf(read.path)?.size ?? 0) > BIGGEST_THEME) {
    throw badInput(`${read.name} is too big for a theme file.`)
  }
  return { ...(image && { picture: image }), ...(read && { file: read }) }
}

function dropped(path: unknown, what: string): DroppedFile | undefined {
  if (path === undefined || path === null || path === '') return undefined
  if (typeof path !== 'string' || !isAbsolute(path)) {
    const { computer } = platformWords()
    throw badInput(`The ${what} is a file on this ${computer}, by its full path.`)
  }
  if (!statOf(path)?.isFile()) throw badInput(`There is no file at ${shownPath(path)}.`)
  return { name: basename(path), path }
}

const endingOf = ({ name }: DroppedFile) => extname(name).toLowerCase()

function statOf(path: string): Stats | undefined {
  try {
    return statSync(path)
  } catch {
    return undefined
  }
}

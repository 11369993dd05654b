import { stat } from 'node:fs/promises'
import { basename } from 'node:path'
import { missing, present } from '#packages/contracts'
import { pictures } from '#packages/media'
import { pictureSize } from '#packages/os'
import type { FileFacts } from '../types/ways.ts'
import { formatOf, kindOf, labelOf, ODD } from './formats.ts'
import { mediaFacts } from './media-facts.ts'

/** Throws 404 when nothing is there. A file that can’t be read further has its plain facts. */
export async function factsOf(path: string): Promise<FileFacts> {
  const entry = await stat(path).catch(() => undefined)
  if (!entry) throw missing(`There is no file at ${path}.`)

  const name = basename(path)
  if (entry.isDirectory()) {
    return { path, name, format: 'folder', label: labelOf('folder'), kind: 'file', bytes: 0 }
  }
  const format = formatOf(path)
  const plain = {
    path,
    name,
    format,
    label: labelOf(format),
    kind: kindOf(path),
    bytes: entry.size,
  }
  // A pipe called so would never end.
  const more = entry.isFile() ? await insideOf(plain).catch(() => ({})) : {}
  return present({ ...plain, ...more })
}

async function insideOf({ path, kind, format }: FileFacts): Promise<Partial<FileFacts>> {
  if (kind === 'video' || kind === 'sound') return mediaFacts(path, kind)
  if (kind !== 'picture' || ODD.includes(format)) return {}
  // Most tell it in their first bytes, while the pictures’ process may have to copy the file. That one
  // knows also which way up a WebP stands.
  const size = format === 'webp' ? undefined : await pictureSize(path)
  if (size) return { width: size.w, height: size.h }
  const { width, height, pages = 1 } = await pictures().facts(path)
  return { width, height, pages: format === 'tiff' && pages > 1 ? pages : undefined }
}

import { stat } from 'node:fs/promises'
import { basename } from 'node:path'
import { missing, present } from '#packages/contracts'
import { pictures } from '#packages/media'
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
  const more = await insideOf(plain).catch(() => ({}))
  return present({ ...plain, ...more })
}

async function insideOf({ path, kind, format }: FileFacts): Promise<Partial<FileFacts>> {
  if (kind === 'video' || kind === 'sound') return mediaFacts(path, kind)
  if (kind !== 'picture' || ODD.includes(format)) return {}
  const { width, height, pages = 1 } = await pictures().facts(path)
  return { width, height, pages: format === 'tiff' && pages > 1 ? pages : undefined }
}

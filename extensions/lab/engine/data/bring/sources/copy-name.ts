import { basename, extname } from 'node:path'
import { fileName } from '../put-in.ts'

/** What the copy of a Library item’s file is called: as the file, or its title where that is its id. */
export function copyName(file: string, { item, name }: Record<string, unknown>): string {
  const ending = extname(file)
  const stem = basename(file, ending)
  const title = stem === item && typeof name === 'string' ? name : stem
  return fileName(title) + ending.toLowerCase()
}

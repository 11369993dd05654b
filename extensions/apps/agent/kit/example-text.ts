import { fileBlock, part } from './markdown.ts'
import type { ReadSource } from './sources.ts'

/** Every file of an example, whole. */
export function exampleText(read: ReadSource, folder: string, files: string[]): string {
  return files.map((file) => part(file, fileBlock(file, read(`${folder}/${file}`)))).join('\n\n')
}

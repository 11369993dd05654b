import { extname } from 'node:path'
import { typeOfFile } from './send-file.ts'

/** Texts, tables and papers that can hold no program. */
const PAPERS = ['txt', 'log', 'md', 'csv', 'tsv', 'json', 'docx', 'xlsx', 'pptx']

/**
 * Whether the system’s own program only shows such a file. Any other may be a program, which would start,
 * or a page with one: whoever didn’t get the file from the person shows it in its folder instead.
 */
export function startsNothing(path: string): boolean {
  const isMedia = typeOfFile(path) !== 'application/octet-stream'
  return isMedia || PAPERS.includes(extname(path).slice(1).toLowerCase())
}

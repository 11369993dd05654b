import { basename } from 'node:path'

/** The session in which an extension is talked about. Its folder keeps its name for ever. */
export function sessionOf(folder: string): string {
  return `make-${basename(folder)}`
}

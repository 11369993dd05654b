import { notBuilt } from '../state/not-built.ts'
import type { ImportedFile } from '../types/item.ts'

/** Receives a file that was dropped on the window. `mtime` is the file’s own. */
export async function importStream(
  path: string,
  body: ReadableStream<Uint8Array>,
  mtime?: number,
): Promise<ImportedFile> {
  return notBuilt('importStream', path, body, mtime)
}

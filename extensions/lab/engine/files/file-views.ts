import { notBuilt } from '../not-built.ts'
import type { OpenFile, SavedFile, SaveOptions } from '../types/files.ts'

/** A file as its view shows it, in the tool that was named or the one that opens it. */
export async function openFile(path: string, tool?: string): Promise<OpenFile> {
  return notBuilt('a file that opens', path, tool)
}

/** Throws 409 when the file changed on disk since the `mtime` that it was opened with. */
export async function saveFile(
  path: string,
  text: string,
  options: SaveOptions = {},
): Promise<SavedFile> {
  return notBuilt('a file that is saved', path, text, options)
}

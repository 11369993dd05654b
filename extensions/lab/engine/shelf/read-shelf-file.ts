import { notBuilt } from '../state/not-built.ts'
import type { ShelfFile } from '../types/shelf.ts'

/** A file or folder of Documents, Drawers, the shelves or a tool’s scratch, for the window. */
export async function readShelfFile(path: string): Promise<ShelfFile> {
  return notBuilt('readShelfFile', path)
}

import { notBuilt } from '../not-built.ts'
import type { KeptFile, NewFile } from '../types/files.ts'

/** Begins an untitled file of a tool; a database’s card opens it. */
export async function makeFile(tool: string, ending?: string): Promise<NewFile> {
  return notBuilt('an untitled file that begins', tool, ending)
}

/** Moves an untitled file into Documents, with what belongs to it. `text` is written first. */
export async function keepFile(
  path: string,
  name: string,
  options: { text?: string; into?: string } = {},
): Promise<KeptFile> {
  return notBuilt('an untitled file that is kept', path, name, options)
}

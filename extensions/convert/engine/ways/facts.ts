import { notBuilt } from '../state/not-built.ts'
import type { FileFacts } from '../types/ways.ts'

/** Throws 404 when nothing is there. A file that can’t be read further has its plain facts. */
export async function factsOf(path: string): Promise<FileFacts> {
  return notBuilt('factsOf', path)
}

import type { Manifest } from '#packages/extension-sdk/src/types.ts'
import { notBuilt } from '../not-built.ts'
import type { MineView } from '../types/mine.ts'
import type { Seen } from '../types/seen.ts'

export interface ReadFolder {
  folder: string
  /** Undefined when it couldn’t be read. */
  manifest?: Manifest
  view?: MineView
  before?: Seen
}

/** What an extension’s folder shows now. What can’t be read stays as it was before. */
export async function seenOf(read: ReadFolder): Promise<Seen> {
  return notBuilt('seenOf', read)
}

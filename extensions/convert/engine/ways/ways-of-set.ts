import { notBuilt } from '../state/not-built.ts'
import type { FileFacts, SetWays } from '../types/ways.ts'

/** What several files can become, each by itself or all in one. */
export async function waysOfSet(files: FileFacts[]): Promise<SetWays> {
  return notBuilt('waysOfSet', files)
}

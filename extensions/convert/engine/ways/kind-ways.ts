import { notBuilt } from '../state/not-built.ts'
import type { ConvertWay, FileFacts } from '../types/ways.ts'

/** What one file can become on this computer. */
export async function kindWaysOf(facts: FileFacts): Promise<ConvertWay[]> {
  return notBuilt('kindWaysOf', facts)
}

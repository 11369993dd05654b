import { notBuilt } from '../state/not-built.ts'
import type { FoundVideo } from '../types/read.ts'

/** Videos by words, 20 at most. */
export async function find(words: string, count = 5): Promise<FoundVideo[]> {
  return notBuilt('find', words, count)
}

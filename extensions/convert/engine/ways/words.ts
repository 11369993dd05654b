import { notBuilt } from '../state/not-built.ts'
import type { FileKind, SetWays } from '../types/ways.ts'

/** "3 pictures", "a video". */
export function kindWords(kind: FileKind, count: number): string {
  return notBuilt('kindWords', kind, count)
}

/** What the files can become, as one sentence for `convert.list_ways`. */
export function waysLine(ways: SetWays): string {
  return notBuilt('waysLine', ways)
}

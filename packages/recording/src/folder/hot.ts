import { notBuilt } from '../not-built.ts'
import type { HotFiles } from '../types/index.ts'

/** The app’s own sources that ran so far; null when the engine writes no coverage. */
export function hotNow(flowFile?: string, root?: string): HotFiles | null {
  return notBuilt('hotNow', flowFile, root)
}

/** Their paths below `root`, sorted. */
export function hotFiles(coverage: string, root: string): string[] {
  return notBuilt('hotFiles', coverage, root)
}

export function hashOf(paths: string[], flowFile: string | undefined, root: string): HotFiles {
  return notBuilt('hashOf', paths, flowFile, root)
}

import { notBuilt } from '../not-built.ts'
import type { ScratchFile } from '../types/files.ts'

/** The folder of a tool’s untitled files. */
export function scratchOf(tool: string): string {
  return notBuilt('a tool’s untitled files', tool)
}

/** An untitled file by its path, "scratch/<tool>/<name>"; throws 400 for any other. */
export function inScratch(path: string): ScratchFile {
  return notBuilt('an untitled file', path)
}

/** Throws a closed tool’s untitled files away; gives their number. */
export function cleanScratch(tool: string): number {
  return notBuilt('untitled files of a closed tool', tool)
}

/** Throws away what tools left since they closed; gives the number. For the Lab’s start. */
export function sweepScratch(): number {
  return notBuilt('untitled files that were left')
}

/** Writes down that all tools closed now. For the Lab’s stop. */
export function markClosed(): void {
  notBuilt('the time at which tools closed')
}

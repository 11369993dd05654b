import type { Files } from '#packages/store'
import { type WorkingFiles, workingFiles, workingStamp } from '#packages/workflow'
import { hashOf } from './hash-of.ts'

export interface ReadWorking {
  /** Undefined when nobody could tell a change by it. */
  stamp: string | undefined
  files: WorkingFiles
  hash: string
}

/** The working files and their hash; what was read last serves again while no file has changed. */
export function readWorking(folder: Files, last?: ReadWorking): ReadWorking {
  // Before the files: what changes meanwhile is read again.
  const stamp = workingStamp(folder)
  if (last && stamp !== undefined && stamp === last.stamp) return last
  const files = workingFiles(folder)
  return { stamp, files, hash: hashOf(files) }
}

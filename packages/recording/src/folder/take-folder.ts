import { existsSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { emptyFolder } from './empty-folder.ts'
import { RECORDER } from './entries.ts'
import { isRunning } from './own-folder.ts'

/**
 * Empties the folder for a recording, and keeps other engines out of it. Answers what lets them in:
 * whoever seals the folder does that first. Throws while another one records there.
 */
export function takeFolder(dir: string): () => void {
  const file = join(dir, RECORDER)
  const other = recorderIn(file)
  if (other !== undefined) {
    throw new Error(
      `Process ${other} is recording in ${dir}. Name another folder, or end that one first.`,
    )
  }
  emptyFolder(dir)
  // Of two that start at once, one fails here.
  writeFileSync(file, `${process.pid}\n`, { flag: 'wx' })
  return () => rmSync(file, { force: true })
}

/** None when it was killed. */
function recorderIn(file: string): number | undefined {
  if (!existsSync(file)) return undefined
  const pid = Number(readFileSync(file, 'utf8'))
  return pid > 0 && isRunning(pid) ? pid : undefined
}

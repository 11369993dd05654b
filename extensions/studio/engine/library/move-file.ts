import { notBuilt } from '../state/not-built.ts'

/** Moves a file, to another disk too, and makes the folder that it goes to. */
export async function moveFile(from: string, to: string): Promise<void> {
  return notBuilt('moveFile', from, to)
}

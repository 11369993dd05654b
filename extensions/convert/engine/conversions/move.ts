import { notBuilt } from '../state/not-built.ts'

/** Moves a file or folder onto a name that `freeName` keeps, also to another disk. */
export async function move(from: string, to: string): Promise<void> {
  return notBuilt('move', from, to)
}

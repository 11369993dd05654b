import { notBuilt } from '../state/not-built.ts'

/** How long a GIF shows each frame, in milliseconds. */
export async function gifDelays(file: string): Promise<number[]> {
  return notBuilt('gifDelays', file)
}

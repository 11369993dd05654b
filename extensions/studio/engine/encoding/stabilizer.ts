import { notBuilt } from '../state/not-built.ts'

/** What this ffmpeg steadies videos with. */
export async function stabilizer(): Promise<'vidstab' | 'deshake'> {
  return notBuilt('stabilizer')
}

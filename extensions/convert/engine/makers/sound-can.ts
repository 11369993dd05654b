import { notBuilt } from '../state/not-built.ts'
import type { SoundTo } from '../ways/formats.ts'

/** Whether this computer’s ffmpeg writes that sound. */
export async function soundCan(to: SoundTo): Promise<boolean> {
  return notBuilt('soundCan', to)
}

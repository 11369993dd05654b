import { notBuilt } from '../state/not-built.ts'
import type { MediaWork } from '../types/job.ts'
import type { SceneScore } from '../types/media.ts'

/** How much each frame of a video differs from the one before; small changes are left out. */
export async function detectScenes(
  file: string,
  seconds: number,
  work: MediaWork = {},
): Promise<SceneScore[]> {
  return notBuilt('detectScenes', file, seconds, work)
}

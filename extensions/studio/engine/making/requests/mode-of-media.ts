import { videoModeOf } from '../models/entry-facts.ts'
import type { MediaItem, TaskId, VideoMode } from '../types/grid.ts'
import type { PreparedMedia } from '../types/media.ts'
import type { ModelEntry } from '../types/model.ts'
import { RequestError } from './request-error.ts'

/** The way in which a video model takes what was prepared. */
export function modeOfMedia(
  entry: ModelEntry,
  task: TaskId,
  { images, videos, sounds, previousJobId }: PreparedMedia,
): VideoMode {
  const items: MediaItem[] = [
    ...images.map(({ role }) => ({ kind: 'image' as const, role })),
    ...videos.map(({ role }) => ({ kind: 'video' as const, role })),
    ...sounds.map(() => ({ kind: 'audio' as const, role: 'reference' as const })),
  ]
  // The service has that clip already.
  const isContinued = previousJobId && !videos.some(({ role }) => role === 'source')
  if (isContinued) items.push({ kind: 'video', role: 'source' })
  const mode = videoModeOf(entry, task, items)
  if (!mode) throw new RequestError(`${entry.name} can't take these together`)
  return mode
}

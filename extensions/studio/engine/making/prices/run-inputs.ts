import { acceptOf, rolesFor } from '../models/entry-facts.ts'
import type { MediaItem, TaskId } from '../types/grid.ts'
import type { ModelEntry } from '../types/model.ts'
import type { RunFacts, RunParams } from '../types/prices.ts'
import type { InputRole } from '../types/records.ts'

/** They work on a single photo. */
export const ONE_PHOTO: readonly TaskId[] = ['upscale', 'cutout', 'expand']

/** The resolution that a picture run asks for. */
export function imageResolution(
  { image }: ModelEntry,
  task: TaskId,
  { resolution, scale = 2 }: RunParams,
): string | undefined {
  const { resolutions, defaultResolution } = image ?? {}
  if (!resolutions) return undefined
  if (resolution !== undefined && resolutions.includes(resolution)) return resolution
  if (task === 'upscale') {
    if (scale >= 3 && resolutions.includes('4K')) return '4K'
    return resolutions.includes('2K') ? '2K' : defaultResolution
  }
  return defaultResolution ?? resolutions[0]
}

/** How many photos go in. */
export function refsFor(entry: ModelEntry, task: TaskId, { images }: RunFacts): number {
  if (entry.route !== 'image' && entry.route !== 'video') return 0
  const isOne = entry.route === 'image' && ONE_PHOTO.includes(task)
  return Math.min(images.length, isOne ? 1 : (acceptOf(entry, 'image')?.max ?? 0))
}

/** The roles of the photos and of the clips, in the order of the facts. */
export function factRoles(
  entry: ModelEntry,
  task: TaskId,
  facts: RunFacts,
): { images: (InputRole | undefined)[]; videos: (InputRole | undefined)[] } {
  const { images, videos, sounds = [] } = facts
  const roles = rolesFor(entry, task, [
    ...images.map(({ role }): MediaItem => ({ kind: 'image', role })),
    ...videos.map(({ role }): MediaItem => ({ kind: 'video', role })),
    ...sounds.map((): MediaItem => ({ kind: 'audio' })),
  ])
  return {
    images: roles.slice(0, images.length),
    videos: roles.slice(images.length, images.length + videos.length),
  }
}

/** The same as what video modes are matched with. */
export function factItems(entry: ModelEntry, task: TaskId, facts: RunFacts): MediaItem[] {
  const { images, videos } = factRoles(entry, task, facts)
  return [
    ...images.map((role): MediaItem => ({ kind: 'image', role })),
    ...videos.map((role): MediaItem => ({ kind: 'video', role })),
    ...(facts.sounds ?? []).map((): MediaItem => ({ kind: 'audio', role: 'reference' })),
  ]
}

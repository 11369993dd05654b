import type { MediaItem, Slot, SlotCounts } from '../types/grid.ts'
import type { InputRole, OutputKind } from '../types/records.ts'

export const SLOTS: readonly Slot[] = ['first', 'last', 'refImages', 'source', 'refClips', 'sounds']

export const FRAME_ROLES: readonly InputRole[] = ['first_frame', 'last_frame']

/** What fills a slot: one with its article, and several. */
export const SLOT_NOUN: Readonly<Record<Slot, readonly [one: string, many: string]>> = {
  first: ['a first frame', 'first frames'],
  last: ['a last frame', 'last frames'],
  refImages: ['a reference photo', 'reference photos'],
  source: ['a clip to work on', 'clips to work on'],
  refClips: ['a reference clip', 'reference clips'],
  sounds: ['a sound', 'sounds'],
}

const IMAGE_SLOTS: Partial<Record<InputRole, Slot>> = {
  first_frame: 'first',
  last_frame: 'last',
  reference: 'refImages',
}
const CLIP_SLOTS: Partial<Record<InputRole, Slot>> = { source: 'source', reference: 'refClips' }

const NOUNS: Readonly<Record<OutputKind, readonly [one: string, many: string]>> = {
  text: ['text', 'texts'],
  image: ['photo', 'photos'],
  video: ['video', 'videos'],
  audio: ['sound', 'sounds'],
}

/** Where an attachment goes; undefined when it counts nowhere. */
export function slotOf(kind: OutputKind, role: InputRole | undefined): Slot | undefined {
  if (!role || kind === 'text') return undefined
  if (kind === 'audio') return 'sounds'
  return (kind === 'image' ? IMAGE_SLOTS : CLIP_SLOTS)[role]
}

export function noSlots(): SlotCounts {
  return { first: 0, last: 0, refImages: 0, source: 0, refClips: 0, sounds: 0 }
}

export function slotCounts(items: readonly MediaItem[]): SlotCounts {
  const counts = noSlots()
  for (const { kind, role } of items) {
    const slot = slotOf(kind, role)
    if (slot) counts[slot] += 1
  }
  return counts
}

/** "photo", "photos". */
export function nounOf(kind: OutputKind, count: number): string {
  const [one, many] = NOUNS[kind]
  return count === 1 ? one : many
}

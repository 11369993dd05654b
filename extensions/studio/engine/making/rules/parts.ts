import type { MakingKind, MakingPart } from '../types/grid.ts'

/** All that can be made, in the order in which the composer shows it. */
export const PARTS: readonly MakingPart[] = [
  {
    id: 'i-words',
    label: 'Pictures from words',
    kind: 'image',
    mode: 'text-to-image',
    task: 'create',
  },
  {
    id: 'i-vary',
    label: 'Variations of a photo',
    kind: 'image',
    mode: 'variations',
    task: 'vary',
  },
  {
    id: 'i-style',
    label: 'Pictures in a photo’s style',
    kind: 'image',
    mode: 'match-style',
    task: 'style',
  },
  { id: 'i-change', label: 'Changes to a photo', kind: 'image', mode: 'edit', task: 'words' },
  { id: 'i-upscale', label: 'A bigger photo', kind: 'image', mode: 'upscale', task: 'upscale' },
  {
    id: 'i-cutout',
    label: 'A photo without its background',
    kind: 'image',
    mode: 'remove-background',
    task: 'cutout',
  },
  { id: 'i-expand', label: 'A wider photo', kind: 'image', mode: 'expand', task: 'expand' },

  {
    id: 'v-words',
    label: 'A video from words',
    kind: 'video',
    mode: 'text-to-video',
    section: 'words',
  },
  {
    id: 'v-photo',
    label: 'A video from a photo',
    kind: 'video',
    mode: 'image-to-video',
    section: 'photo',
  },
  {
    id: 'v-start-end',
    label: 'A video from one photo to another',
    kind: 'video',
    mode: 'start-end',
    section: 'startEnd',
  },
  {
    id: 'v-keyframes',
    label: 'A video through several photos',
    kind: 'video',
    mode: 'keyframes',
    section: 'keyframes',
  },
  {
    id: 'v-references',
    label: 'A video from references',
    kind: 'video',
    mode: 'references',
    section: 'refs',
  },
  {
    id: 'v-motion',
    label: 'A video with a clip’s motion',
    kind: 'video',
    mode: 'copy-motion',
    section: 'motion',
  },
  {
    id: 'v-talk',
    label: 'A talking photo',
    kind: 'video',
    mode: 'talking-photo',
    section: 'sound',
  },
  { id: 'v-change', label: 'Changes to a video', kind: 'video', mode: 'edit', section: 'edit' },
  { id: 'v-longer', label: 'A longer video', kind: 'video', mode: 'extend', section: 'extend' },
  { id: 'v-upscale', label: 'A bigger video', kind: 'video', mode: 'upscale', section: 'upscale' },

  { id: 's-clip', label: 'A music clip', kind: 'sound', mode: 'music-clip', task: 'clip' },
  { id: 's-song', label: 'A whole song', kind: 'sound', mode: 'song', task: 'song' },
  { id: 's-effect', label: 'A sound effect', kind: 'sound', mode: 'sound-effect', task: 'sfx' },
  { id: 's-read', label: 'Words read out', kind: 'sound', mode: 'read-out', task: 'read' },

  {
    id: 't-caption',
    label: 'A caption and tags',
    kind: 'text',
    mode: 'caption',
    task: 'caption',
    hidden: true,
  },
  {
    id: 't-video',
    label: 'A video’s description',
    kind: 'text',
    mode: 'describe-video',
    task: 'vdesc',
    hidden: true,
  },
  // It does what suits the attachments.
  { id: 't-describe', label: 'A description', kind: 'text', mode: 'describe', task: 'caption' },
  {
    id: 't-transcript',
    label: 'A transcript',
    kind: 'text',
    mode: 'transcript',
    task: 'transcript',
  },
  { id: 't-ask', label: 'An answer about media', kind: 'text', mode: 'ask', task: 'ask' },
]

const BY_ID = new Map(PARTS.map((part) => [part.id, part]))

export function partOf(id: string): MakingPart | undefined {
  return BY_ID.get(id)
}

/** The part that a function’s mode names. */
export function partOfMode(kind: MakingKind, mode: string): MakingPart | undefined {
  return PARTS.find((part) => part.kind === kind && part.mode === mode)
}

export function partsOf(kind: MakingKind): MakingPart[] {
  return PARTS.filter((part) => part.kind === kind)
}

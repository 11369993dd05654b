import type { Section } from './sections.ts'
import type { ListedModel, Makes, PickSeed, Takes } from './types.ts'

/** The order in which every list of what a model takes stands. */
const ORDER: readonly Takes[] = ['words', 'pictures', 'files', 'video', 'sound']

const MEDIUM: ReadonlyMap<string, Takes> = new Map([
  ['text', 'words'],
  ['image', 'pictures'],
  ['file', 'files'],
  ['video', 'video'],
  ['audio', 'sound'],
])

/** By what it puts out; undefined for a model that the system has no use for. */
export function sectionOf({ outputs }: Pick<ListedModel, 'outputs'>): Section | undefined {
  const has = (...any: string[]) => any.some((output) => outputs.includes(output))
  if (has('decisions')) return 'decision'
  if (has('video')) return 'video'
  // Before text: a model that writes and draws counts as one that draws.
  if (has('image')) return 'image'
  if (has('speech', 'transcription', 'audio')) return 'sound'
  return has('text') ? 'text' : undefined
}

/** What a model takes, from its listed input modalities. */
export function media(inputs: readonly string[]): Takes[] {
  const inputMedia = new Set(inputs.map((input) => MEDIUM.get(input)))
  return ORDER.filter((medium) => inputMedia.has(medium))
}

/** `sound`: the model’s seed says that its videos have sound. */
export function makesOf(
  { outputs, video }: Pick<ListedModel, 'outputs' | 'video'>,
  section: Section,
  sound: PickSeed['sound'],
): Makes[] {
  switch (section) {
    case 'text':
      return ['words']
    case 'image':
      return ['pictures']
    case 'video': {
      const heard = sound || Object.keys(video?.skus ?? {}).some((sku) => sku.includes('audio'))
      return heard ? ['video', 'sound'] : ['video']
    }
    case '3d':
      return ['model']
    case 'sound':
      return [outputs.includes('transcription') ? 'words' : 'sound']
    case 'decision':
      return ['choice']
  }
}

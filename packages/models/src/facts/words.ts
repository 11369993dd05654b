import type { Section } from './sections.ts'
import type { ListedModel, Takes } from './types.ts'

const NOUN: Readonly<Record<Takes, string>> = {
  words: 'words',
  pictures: 'photos',
  files: 'files',
  video: 'video',
  sound: 'sound',
}

/** One plain line of what a model does, for one that nobody wrote a line for. */
export function lineOf(
  { outputs }: Pick<ListedModel, 'outputs'>,
  section: Section,
  takes: readonly Takes[],
) {
  const photos = takes.includes('pictures')
  const from = photos ? 'words or a photo' : 'words'
  switch (section) {
    case 'text':
      return takes.length > 1 ? `Answers. Reads ${takenInWords(takes)}.` : 'Answers, from words.'
    case 'image':
      return `Makes pictures from ${photos ? 'words or photos' : 'words'}.`
    case 'video':
      return takes.includes('video') ? 'Changes a video you give it.' : `Makes clips from ${from}.`
    case 'sound':
      if (outputs.includes('transcription')) return 'Writes down what is said.'
      return outputs.includes('speech') ? 'Reads your words out.' : 'Makes sound from words.'
    case 'decision':
      return 'Picks, says yes or no, and scores.'
    case '3d':
      return `Makes 3D models from ${from}.`
  }
}

function takenInWords(takes: readonly Takes[]) {
  const nouns = takes.map((medium) => NOUN[medium])
  return `${nouns.slice(0, -1).join(', ')} and ${nouns.at(-1)}`
}

/** The description on one line; where the listing cut it short, up to its last whole sentence. */
export function aboutOf({ description }: Pick<ListedModel, 'description'>) {
  const text = description.replace(/\s+/g, ' ').trim()
  if (!/(?:\.\.\.|…)$/.test(text)) return text
  const end = text.lastIndexOf('. ')
  return end < 0 ? text.replace(/(?:\.\.\.|…)$/, '…') : text.slice(0, end + 1)
}

/** The name without its maker in front: "Claude Sonnet 5.5" of "Anthropic: Claude Sonnet 5.5". */
export function shortName({ name }: Pick<ListedModel, 'name'>) {
  const colon = name.indexOf(': ')
  return colon < 0 ? name : name.slice(colon + 2)
}

export function withoutStop(line: string) {
  return line.replace(/\.$/, '')
}

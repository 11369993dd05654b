import type { TaskId } from '../types/grid.ts'

/** What is said before the person’s words. One that ends in a colon goes on with them. */
const INSTRUCTIONS: Partial<Record<TaskId, string>> = {
  vary: 'Make a new variation of the attached photo. Keep its subject and its mood, and change the composition, the light or the details.',
  style:
    'Make a new picture in the style of the attached photo: its colours, light, texture and technique. Take over the style, not the subject.',
  words:
    'Change the attached photo as asked below. Keep everything that isn’t mentioned exactly as it is.',
  upscale:
    'Make the attached photo sharper and give it finer detail at a higher resolution. Keep the content, the framing, the colours and every face exactly as they are.',
  cutout:
    'Remove the background of the attached photo. Keep the subject exactly as it is, with clean edges, on a fully transparent background.',
  expand:
    'Extend the attached photo beyond its edges to fill the wider frame. Keep the original part as it is, and continue its scene, light and perspective without a visible seam.',
  extend: 'Continue the video without a cut, with the same subject, light and movement:',
  vup: 'Make the video sharper and cleaner. Keep everything in it as it is.',
  caption:
    'Describe this photo for somebody who looks for it later: one or two plain sentences as its caption, and 5 to 12 short tags in lower case for what is in it, the place and the mood.',
  vdesc:
    'Describe this video: what happens in it, in order, who and what is to be seen, and what is said. Write plain sentences.',
  transcript:
    'Write down what is said, word for word and in the language in which it is said. Begin a new line when somebody else speaks. Write only the transcript.',
  sfx: 'A sound effect, without music or speech:',
}

/** The JSON Schema of a caption with its tags. */
export const CAPTION_SCHEMA: Record<string, unknown> = {
  type: 'object',
  properties: {
    caption: { type: 'string' },
    tags: { type: 'array', items: { type: 'string' } },
  },
  required: ['caption', 'tags'],
  additionalProperties: false,
}

/** The same for models that only promise an object. */
export const CAPTION_IN_WORDS =
  'Answer with one JSON object and nothing else: {"caption": "…", "tags": ["…", "…"]}'

/** The text sent for a task: its own instruction and the person’s words. */
export function promptText(task: TaskId, words: string): string {
  const instruction = INSTRUCTIONS[task] ?? ''
  const own = words.trim()
  if (task === 'vup') return own || instruction
  if (task === 'extend' || task === 'sfx') {
    return own ? `${instruction} ${own}` : instruction.replace(/:$/, '.')
  }
  return [instruction, own].filter(Boolean).join('\n\n')
}

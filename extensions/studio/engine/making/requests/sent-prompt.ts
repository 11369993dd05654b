import { promptText } from '../rules/instructions.ts'
import type { TaskId } from '../types/grid.ts'
import type { PreparedMedia } from '../types/media.ts'
import type { ModelEntry } from '../types/model.ts'
import { labelledPrompt } from './labelled-prompt.ts'

/** The prompt as the model reads it, with its names for the attachments. */
export function sentPrompt(
  { video }: ModelEntry,
  task: TaskId,
  prompt: string,
  { images, videos, sounds }: PreparedMedia,
): string {
  if (!video?.promptLabels) return promptText(task, prompt)
  const refs = [
    ...images.map(({ role, tokens }) => ({ kind: 'image' as const, role, tokens })),
    ...videos.map(({ role, tokens }) => ({ kind: 'video' as const, role, tokens })),
    ...sounds.map(({ tokens }) => ({ kind: 'audio' as const, role: 'reference' as const, tokens })),
  ]
  return labelledPrompt(task, prompt, refs, video.promptLabels)
}

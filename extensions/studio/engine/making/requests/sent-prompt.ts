import { notBuilt } from '../../state/not-built.ts'
import type { TaskId } from '../types/grid.ts'
import type { PreparedMedia } from '../types/media.ts'
import type { ModelEntry } from '../types/model.ts'

/** The prompt as the model reads it, with its names for the attachments. */
export function sentPrompt(
  entry: ModelEntry,
  task: TaskId,
  prompt: string,
  media: PreparedMedia,
): string {
  return notBuilt('naming attachments', entry, task, prompt, media)
}

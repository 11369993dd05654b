import { notBuilt } from '../../state/not-built.ts'
import type { TaskId } from '../types/grid.ts'

/** The JSON Schema of a caption with its tags. */
export const CAPTION_SCHEMA: Record<string, unknown> = {}

/** The same for models that only promise an object. */
export const CAPTION_IN_WORDS = ''

/** The text sent for a task: its own instruction and the person’s words. */
export function promptText(task: TaskId, words: string): string {
  return notBuilt('instructions', task, words)
}

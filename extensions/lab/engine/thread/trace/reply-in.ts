import type { AssistantEntry, SessionEntry } from '#packages/sessions'

/** The last words of a turn’s agent. */
export function replyIn(entries: readonly SessionEntry[]): AssistantEntry | undefined {
  return entries.filter((entry) => entry.kind === 'assistant').findLast(({ text }) => text?.trim())
}

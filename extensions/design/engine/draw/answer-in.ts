import { ANSWER, WIDER } from '../texts.ts'

/** Why a request needs more than its scope, when the drawer said so. */
export function widerIn(said: string): string | undefined {
  const line = said.split('\n').find((each) => startsWith(each, WIDER))
  return line?.trim().slice(WIDER.length).trim()
}

/**
 * What a drawer answered in place of drawing: only where it may read and answer at all. A model
 * that forgets the mark has still answered a question.
 */
export function answerIn(said: string, request: string, open: boolean): string | undefined {
  const words = said.trim()
  if (!open || !words) return undefined
  if (startsWith(words, ANSWER)) return words.slice(ANSWER.length).trim() || undefined
  return /[?؟？]\s*$/.test(request) ? words : undefined
}

function startsWith(text: string, mark: string) {
  return text.trim().toLowerCase().startsWith(mark.toLowerCase())
}

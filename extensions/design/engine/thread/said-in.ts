import { THE_REQUEST } from '../texts.ts'
import type { GivenComment } from '../types/thread.ts'

/** The request and the comments in a drawer’s message; any other text is the request itself. */
export function youFromMessage(message: string): { text: string; comments: GivenComment[] } {
  const at = message.lastIndexOf(THE_REQUEST)
  if (at < 0) return { text: message.trim(), comments: [] }
  const comments = [...message.slice(0, at).matchAll(/^(\d+)\. “(.*)”(?: \(on (.*)\))?$/gm)]
  return {
    text: message.slice(at + THE_REQUEST.length).trim(),
    comments: comments.map(([, n, text = '', near]) => ({
      n: Number(n),
      text,
      ...(near !== undefined && { near }),
    })),
  }
}

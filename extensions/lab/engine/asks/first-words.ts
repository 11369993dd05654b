import { line } from '#packages/contracts'
import type { FirstWords } from '../types/asks.ts'

const MOST = 200

/** The quote of a question: the first line of what the call would do. */
export function quoteOf(who: string, text = ''): FirstWords | undefined {
  const [first = ''] = text.trim().split('\n')
  return first ? { who, text: line(first, MOST) } : undefined
}

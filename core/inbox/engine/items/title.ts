import { carriedWords } from '../carried/carried.ts'
import type { InboxItem } from '../types.ts'

/** A longer first sentence is cut at a word. */
const MOST = 90

/** The item in one line: its subject, else its first sentence, else what it carries. */
export function titleOf(item: InboxItem): string {
  if (item.subject) return withoutAtSigns(item.subject)
  const words = withoutAtSigns(item.text).replace(/\s+/g, ' ').trim() || carriedWords(item)
  const sentence = /^.*?[.!?](?=\s|$)/.exec(words)?.[0] ?? words
  if (sentence.length <= MOST) return sentence
  return `${sentence.slice(0, MOST - 2).replace(/\s+\S*$/, '')}…`
}

/** “@Ann” reads “Ann”; the at sign of a mail address stays. */
function withoutAtSigns(text: string) {
  return text.replace(/(?<![^\s(“"'’])@(?=\p{L})/gu, '')
}

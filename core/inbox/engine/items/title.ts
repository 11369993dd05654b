import { carriedWords } from '../carried/carried.ts'
import type { InboxItem } from '../types.ts'
import { clip } from './clip.ts'

/** A longer first sentence is cut at a word. */
const MOST = 90

/** A title comes from the first characters: a text may be a book. */
const READ_MOST = 2_000

/** The item in one line: its subject, else its first sentence, else what it carries. */
export function titleOf(item: InboxItem): string {
  if (item.subject) return withoutAtSigns(item.subject)
  const start = item.text.trimStart().slice(0, READ_MOST)
  const words = withoutAtSigns(start).replace(/\s+/g, ' ').trim() || carriedWords(item)
  const sentence = /^.*?[.!?](?=\s|$)/.exec(words)?.[0] ?? words
  if (sentence.length <= MOST) return sentence
  return clip(sentence, MOST - 1).replace(/\s+\S*…$/, '…')
}

/** “@Ann” reads “Ann”; the at sign of a mail address stays. */
function withoutAtSigns(text: string) {
  return text.replace(/(?<![^\s(“"'’])@(?=\p{L})/gu, '')
}

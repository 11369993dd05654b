import { useMemo } from 'react'
import { markWords } from './mark-words.ts'

/** A result’s text with the words that were searched for marked in it. */
export function FoundWords({ text, query }: { text: string; query: string }) {
  const parts = useMemo(() => markWords(text, query), [text, query])
  return parts.map(({ text: words, marked }, at) =>
    marked ? <mark key={at}>{words}</mark> : <span key={at}>{words}</span>,
  )
}

import { dateWords } from '#packages/contracts'
import { when } from '#packages/ui'

/** "1 January 2027": since when something has been so. */
export function dayWords(time: number): string {
  return dateWords(time, { day: 'numeric', month: 'long', year: 'numeric' })
}

/** When something happened, within a sentence: "last on a moment ago". */
export function momentWords(time: number): string {
  const words = when(time)
  return words === 'now' ? 'a moment ago' : words
}

import { when } from '#packages/ui'

/** When something happened, within a sentence: "last on a moment ago". */
export function momentWords(time: number): string {
  const words = when(time)
  return words === 'now' ? 'a moment ago' : words
}

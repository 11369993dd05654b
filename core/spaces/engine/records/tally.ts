/** How often each word comes, most first; equal ones in the order of their first coming. */
export function tally(words: string[]): { word: string; count: number }[] {
  const groups = Map.groupBy(words, (word) => word)
  return [...groups]
    .map(([word, { length }]) => ({ word, count: length }))
    .sort((one, other) => other.count - one.count)
}

/** What an agent answered, as short as the card of its task shows it. */
export function firstSentence(said: string): string {
  const words = said.trim()
  return /^.*?[.!?](?=\s)/s.exec(words)?.[0] ?? words
}

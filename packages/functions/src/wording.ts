/** The text without one final full stop, to go on within a sentence. */
export function openEnded(text: string): string {
  return text.replace(/\.$/, '')
}

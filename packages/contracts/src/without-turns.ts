/**
 * A text without the signs that turn the order of letters around: they could make a command, a path
 * or a file’s ending read as another one.
 */
export function withoutTurns(text: string): string {
  return text.replace(/[\u202a-\u202e\u2066-\u2069]/g, '\ufffd')
}

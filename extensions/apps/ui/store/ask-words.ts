/** In a line for a model, the person is somebody else. */
const YOU: Record<string, string> = {
  'the person’s': 'your',
  'the person': 'you',
  their: 'your',
  they: 'you',
}

/**
 * What one can ask of an extension, from the line by which a model knows that: without how it is
 * called, and what comes of it.
 */
export function askWords(says: string): string {
  const plain = says.replaceAll(/ ?\([^()]*\)/g, '')
  const [words = ''] = plain.split(/[:;]\s|\.(?:\s|$)|, and wait\b/)
  if (!words.includes('the person')) return words.trim()
  return words.replaceAll(/\b(?:the person(?:’s)?|their|they)(?!\w)/g, (word) => YOU[word] ?? word)
}

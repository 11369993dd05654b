/** A field with more takes seconds for each key, and no model reads so much at once. */
const MOST_LETTERS = 100_000

/**
 * The files in what was pasted or dropped. A word processor and a spreadsheet bring a picture of
 * their words along: those are words. A file manager brings the file’s name. Words without end are a
 * file of their own.
 */
export function filesIn(data: Pick<DataTransfer, 'files' | 'types' | 'getData'>): File[] {
  const { files, types } = data
  const areWords = types.includes('text/plain') && (types.includes('text/html') || !files.length)
  if (!areWords) return [...files]
  const words = data.getData('text/plain')
  return words.length > MOST_LETTERS
    ? [new File([words], 'Pasted text.txt', { type: 'text/plain' })]
    : []
}

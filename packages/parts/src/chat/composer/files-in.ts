/**
 * The files in what was pasted or dropped. A word processor and a spreadsheet bring a picture of
 * their words along: those are words. A file manager brings the file’s name.
 */
export function filesIn({ files, types }: Pick<DataTransfer, 'files' | 'types'>): File[] {
  const areWords = types.includes('text/plain') && types.includes('text/html')
  return areWords ? [] : [...files]
}

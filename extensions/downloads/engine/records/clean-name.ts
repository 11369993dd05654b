import { safeName } from '#packages/os'

/** A title as the name of a file or folder, of so many characters at most; empty when nothing is left. */
export function cleanName(title: string, most: number): string {
  const plain = title
    // biome-ignore lint/suspicious/noControlCharactersInRegex: these are what no name may hold
    .replace(/[\\/:*?"<>|\u0000-\u001f\s]+/g, ' ')
    .replace(/^[. ]+|[. ]+$/g, '')
  return plain && safeName(plain, most)
}

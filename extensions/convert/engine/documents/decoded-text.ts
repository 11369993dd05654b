import { readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'

/** The source, or a copy that pandoc and Chrome can read where Windows wrote it in UTF-16. */
export async function inUtf8(source: string, temp: string): Promise<string> {
  const bytes = await readFile(source)
  if (!wideIn(bytes)) return source
  const copy = join(temp, 'utf8')
  // The mark outdoes what a page says of itself.
  await writeFile(copy, `\uFEFF${decodedText(bytes)}`)
  return copy
}

/** Windows writes texts in UTF-16 and, before that, in an alphabet of its own. */
export function decodedText(bytes: Buffer): string {
  const wide = wideIn(bytes)
  if (wide) return new TextDecoder(wide).decode(bytes)
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes)
  } catch {
    return new TextDecoder('windows-1252').decode(bytes)
  }
}

function wideIn([first, second]: Buffer) {
  if (first === 0xff && second === 0xfe) return 'utf-16le'
  return first === 0xfe && second === 0xff ? 'utf-16be' : undefined
}

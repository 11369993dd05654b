import { typeOfFile } from '#packages/os'
import { endingOf } from '../../../catalogue/tools.ts'

const PAGE = 'text/html; charset=utf-8'
// A browser saves a text/csv instead of showing it.
const TEXT = 'text/plain; charset=utf-8'

/** What the viewers show beside pictures, sound, video and PDFs. */
const SHOWN: Readonly<Record<string, string>> = {
  '.svg': 'image/svg+xml',
  '.html': PAGE,
  '.htm': PAGE,
  '.txt': TEXT,
  '.log': TEXT,
  '.md': TEXT,
  '.csv': TEXT,
  '.json': TEXT,
}

/** By the name’s ending. */
export function mediaType(name: string): string {
  return SHOWN[endingOf(name)] ?? typeOfFile(name)
}

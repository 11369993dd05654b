import { isRecord, parseJson } from '#packages/contracts'
import { fileInPlace, type PlaceFile } from '../../places/file-in-place.ts'

/** Bytes of a JSON file that is read whole. */
const MOST_JSON = 1024 * 1024
const MOST_LINE = 64 * 1024
const MOST_START = 256
const MOST_ROWS = 50

/** Whether a file of the place holds rows. One that can’t be read doesn’t. */
export async function readsAsTable(pile: string, path: string): Promise<boolean> {
  if (/\.origin\.json$/i.test(path)) return false
  const [ending = ''] = /\.[^.]+$/.exec(path.toLowerCase()) ?? []
  try {
    return (await fileInPlace(pile, path, (file) => hasRows(file, ending))) ?? false
  } catch {
    return false
  }
}

function hasRows(file: PlaceFile, ending: string): boolean {
  const text = (most?: number) => new TextDecoder().decode(file.read(most))
  if (['.parquet', '.csv', '.tsv'].includes(ending)) return file.size > 0
  if (ending === '.jsonl') return isRecord(parseJson(text(MOST_LINE).split('\n', 1)[0] ?? ''))
  if (ending !== '.json') return false
  if (file.size > MOST_JSON) return /^\s*\[\s*\{/.test(text(MOST_START))
  const rows = parseJson(text())
  return Array.isArray(rows) && rows.length > 0 && rows.slice(0, MOST_ROWS).every(isRecord)
}

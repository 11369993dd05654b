import { statSync } from 'node:fs'
import { dirname, extname } from 'node:path'
import { firstCsvRows } from '../cards/first-csv-rows.ts'
import { tableText } from '../cards/table-text.ts'

/** Bytes that the first rows are looked for in. */
const MOST_HEAD = 4 * 1024 * 1024
/** Bytes of JSON, which is read whole or not at all. */
const MOST_JSON = 64 * 1024 * 1024

/** The first rows of a table file; none when it can’t be read, or a link leads out of the folder. */
export async function firstRows(
  file: string,
  most = 5,
  folder = dirname(file),
): Promise<unknown[]> {
  try {
    return rowsIn(file).slice(0, most)
  } catch {
    return []
  }

  function rowsIn(path: string): unknown[] {
    const ending = extname(path).toLowerCase()
    const text = (bytes: number) => tableText(folder, path, bytes) ?? ''
    if (ending === '.csv') return firstCsvRows(text(MOST_HEAD), most) ?? []
    if (ending === '.jsonl') {
      const lines = text(MOST_HEAD).split('\n')
      return lines
        .filter((line) => line.trim())
        .slice(0, most)
        .map((line) => JSON.parse(line))
    }
    // A played Parquet file holds a JSON list between its marks. A real one isn’t read: it may be big.
    const isPlayed = () => tableText(folder, path, 5) === 'PAR1['
    if (statSync(path).size > MOST_JSON || (ending !== '.json' && !isPlayed())) return []
    const whole = text(MOST_JSON)
    const rows: unknown = JSON.parse(whole.replace(/^PAR1(.*)PAR1$/s, '$1'))
    return Array.isArray(rows) ? rows : []
  }
}

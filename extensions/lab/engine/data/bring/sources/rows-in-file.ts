import { setImmediate as nextTurn } from 'node:timers/promises'
import { csvRecords, csvRows, isRecord, parseJson } from '#packages/contracts'
import { quoted } from '../../../cards/first-csv-rows.ts'
import { fileInPlace } from '../../../places/file-in-place.ts'
import { pileFor } from '../../../places/workspace.ts'
import type { DataRow } from '../../../types/bring.ts'

/** Bytes of a file whose rows are read: they take several times as much memory. */
const MOST = 64 * 1024 * 1024
/** Letters of CSV that are read before everybody else has a turn. */
const PIECE = 200_000

/** The rows of a CSV file, or of a JSON list of objects, in the place; undefined for anything else. */
export async function rowsInFile(
  experiment: string,
  path: string,
  signal: AbortSignal,
): Promise<DataRow[] | undefined> {
  if (!/\.(?:csv|json)$/.test(path)) return undefined
  const text = await fileInPlace(pileFor(experiment), path, ({ size, read }) =>
    size > MOST ? undefined : new TextDecoder().decode(read()),
  )
  if (text === undefined) return undefined
  if (path.endsWith('.csv')) return rowsOfCsv(text, signal)
  const list = parseJson(text)
  return Array.isArray(list) && list.length > 0 && list.every(isRecord) ? list : undefined
}

async function rowsOfCsv(text: string, signal: AbortSignal): Promise<DataRow[]> {
  const rows: DataRow[] = []
  let header = ''
  for (const piece of wholeRecords(text)) {
    for (const row of csvRows(header + piece)) rows.push(row)
    header ||= headerLine(piece)
    await nextTurn()
    signal.throwIfAborted()
  }
  return rows
}

/** Whole records. */
function* wholeRecords(text: string): Generator<string> {
  let start = 0
  let isQuoted = false
  for (const { index } of text.matchAll(/["\n]/g)) {
    if (text[index] === '"') isQuoted = !isQuoted
    else if (!isQuoted && index - start >= PIECE) {
      yield text.slice(start, index + 1)
      start = index + 1
    }
  }
  yield text.slice(start)
}

function headerLine(piece: string): string {
  const header = csvRecords(piece).find((cells) => cells.length > 1 || cells[0] !== '')
  return header ? `${header.map(quoted).join()}\n` : ''
}

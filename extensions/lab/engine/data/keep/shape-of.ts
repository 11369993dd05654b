import { setImmediate as letOthers } from 'node:timers/promises'
import { csvRows, isRecord, present } from '#packages/contracts'
import { isLight } from '#packages/extension-sdk/src/light-json.ts'
import { columnsOf as columnsIn } from '../../cards/first-csv-rows.ts'
import { tableRecords } from '../../cards/table-records.ts'
import { fileInPlace, type PlaceFile } from '../../places/file-in-place.ts'
import type { TableShape } from '../../types/keep.ts'
import { columnCounter } from '../bring/columns-of.ts'
import { newestCard } from './newest-card.ts'

/** Bytes of a table that is read for its shape. */
const MOST = 128 * 1024 * 1024
/** Bytes of a JSON list, which can’t be read in pieces. */
const MOST_LIST = 32 * 1024 * 1024
/** Cells of a CSV. A few letters a row make thousands under a wide header. */
const MOST_CELLS = 50_000_000
const MOST_COLUMNS = 10_000
/** Letters or cells between two looks at what else the engine has to do. */
const AT_ONCE = 200_000
/** What a row of a list, which is read by then, counts as. */
const READ_ROW = 400

/** A table’s rows and columns, as its newest card or the file itself tells them; empty when neither does. */
export async function shapeOf(pile: string, path: string): Promise<TableShape> {
  const card = newestCard(pile, 'dataset', ({ file }) => file === path)
  if (card) {
    const columns = card.columns.map(({ name, type = 'text' }) => ({ name, type }))
    return present({ rows: card.rows, columns })
  }
  try {
    const rows = await fileInPlace(pile, path, (file) => rowsIn(file, path.toLowerCase()))
    return rows ? await shapeOfRows(rows) : {}
  } catch {
    return {}
  }
}

/** The rows of a file, some at a time; undefined when they can’t be told. */
function rowsIn(file: PlaceFile, name: string): Iterable<unknown[]> | undefined {
  const text = () => new TextDecoder().decode(file.read())
  if (file.size > MOST) return undefined
  if (name.endsWith('.csv')) return csvPieces(text())
  if (name.endsWith('.jsonl')) return linePieces(text())
  if (file.size > MOST_LIST) return undefined
  if (name.endsWith('.json')) return listPieces(text())
  // A played Parquet file holds a JSON list between its marks.
  return file.read(5).toString() === 'PAR1['
    ? listPieces(text().replace(/^PAR1(.*)PAR1$/s, '$1'))
    : undefined
}

function* csvPieces(text: string) {
  const records = tableRecords(text, ',')
  const header = records.next().value ?? ''
  const columns = columnsIn(header)
  let cells = 0
  for (const piece of pieces(records, (record) => Math.max(record.length, columns))) {
    cells += piece.length * columns
    if (cells > MOST_CELLS || columns > MOST_COLUMNS) throw new Error('too many cells')
    yield csvRows([header, ...piece].join('\n'))
  }
}

function* linePieces(text: string) {
  const lines = text.matchAll(/[^\n]+/g)
  for (const piece of pieces(lines, ([line]) => line.length)) {
    yield piece.flatMap(([line]) => (line.trim() ? [lightJson(line)] : []))
  }
}

function listPieces(text: string): Iterable<unknown[]> | undefined {
  const rows = lightJson(text)
  return Array.isArray(rows) ? pieces(rows, () => READ_ROW) : undefined
}

function lightJson(text: string): unknown {
  if (!isLight(text)) throw new Error('too much to read')
  return JSON.parse(text)
}

function* pieces<Item>(items: Iterable<Item>, sizeOf: (item: Item) => number): Generator<Item[]> {
  let piece: Item[] = []
  let size = 0
  for (const item of items) {
    piece.push(item)
    size += sizeOf(item)
    if (size < AT_ONCE) continue
    yield piece
    piece = []
    size = 0
  }
  if (piece.length > 0) yield piece
}

async function shapeOfRows(some: Iterable<unknown[]>): Promise<TableShape> {
  const counter = columnCounter()
  let rows = 0
  for (const piece of some) {
    rows += piece.length
    for (const row of piece) if (isRecord(row)) counter.add(row)
    await letOthers()
  }
  return { rows, columns: counter.columns() }
}

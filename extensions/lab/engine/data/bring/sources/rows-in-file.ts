import { setImmediate as nextTurn } from 'node:timers/promises'
import { isRecord } from '#packages/contracts'
import { fileInPlace } from '../../../places/file-in-place.ts'
import { pileFor } from '../../../places/workspace.ts'
import type { DataRow } from '../../../types/bring.ts'
import { tableRows } from '../../table-rows.ts'

/** Bytes of a file whose rows are read: they take several times as much memory. */
const MOST = 64 * 1024 * 1024
/** Cells that they may have: a few letters make thousands under a wide header. */
const MOST_CELLS = 10_000_000

/** The rows of a CSV file, or of a JSON list of objects, in the place; undefined for anything else. */
export async function rowsInFile(
  experiment: string,
  path: string,
  signal: AbortSignal,
): Promise<DataRow[] | undefined> {
  if (!/\.(?:csv|json)$/.test(path)) return undefined
  try {
    const pieces = await fileInPlace(pileFor(experiment), path, (file) =>
      file.size > MOST ? undefined : tableRows(file, path),
    )
    const rows = await allRows(pieces ?? [], signal)
    return rows.length > 0 || path.endsWith('.csv') ? rows : undefined
  } catch {
    // The file itself is there all the same.
    signal.throwIfAborted()
    return undefined
  }
}

async function allRows(pieces: Iterable<unknown[]>, signal: AbortSignal): Promise<DataRow[]> {
  const rows: DataRow[] = []
  let cells = 0
  for (const piece of pieces) {
    for (const row of piece) {
      if (!isRecord(row)) throw new Error('not a table')
      rows.push(row)
    }
    cells += piece.length * Object.keys(piece[0] ?? {}).length
    if (cells > MOST_CELLS) throw new Error('too many cells')
    await nextTurn()
    signal.throwIfAborted()
  }
  return rows
}

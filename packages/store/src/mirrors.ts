import { parsed } from './json-form.ts'
import { damagedName } from './keyed.ts'
import type { Files, OneFileTable, Row, Table } from './types.ts'

/**
 * The table with a JSON file for each row. The file comes first and the old one goes last, so a
 * row is on the disk at every moment.
 */
export function filed<R extends Row>(
  table: Table<R>,
  files: Files,
  key: (row: R) => string,
): Table<R> {
  return {
    ...table,
    put(row) {
      const old = table.get(row.id)
      files.writeJson(key(row), row)
      table.put(row)
      if (old && key(old) !== key(row)) {
        files.remove(key(old))
        // On a disk that takes “Notes” and “notes” for one name, that was the new file.
        if (!files.exists(key(row))) files.writeJson(key(row), row)
      }
      return row
    },
    del(id) {
      const old = table.get(id)
      if (old) files.remove(key(old))
      table.del(id)
    },
    clear() {
      for (const row of table.all()) files.remove(key(row))
      table.clear()
    },
  }
}

/**
 * The table with one JSON file for all rows, for small tables: each piece of work that changes
 * it writes the whole file once, at its end.
 */
export function inOneFile<R extends Row>(
  table: Table<R>,
  files: Files,
  key: string,
  order = 'rowid asc',
): OneFileTable<R> {
  let waiting = false

  function flush() {
    files.writeJson(key, table.find('1=1', [], order, -1))
    waiting = false
  }

  function flushSoon() {
    if (waiting) return
    waiting = true
    queueMicrotask(() => {
      try {
        if (waiting) flush()
      } catch (error) {
        // Nobody is left to hear of it; the next change writes everything again.
        waiting = false
        process.emitWarning(`store: ${files.path(key)} wasn’t written: ${error}`)
      }
    })
  }

  return {
    ...table,
    put(row) {
      table.put(row)
      flushSoon()
      return row
    },
    del(id) {
      table.del(id)
      flushSoon()
    },
    clear() {
      table.clear()
      flush()
      // A batch around it may yet be undone, and the rows with it.
      flushSoon()
    },
    flush,
  }
}

/**
 * Puts the rows of a `oneFile` mirror back into its table, in a declaration’s `rebuild`. A
 * damaged file is moved aside, since the next change writes it anew; one that can’t be read
 * throws, and so stays as it is.
 */
export function fromOneFile<R extends Row>(table: Table<R>, files: Files, key: string) {
  const bytes = files.readBytes(key)
  if (!bytes) {
    if (files.exists(key)) throw new Error(`${files.path(key)} can’t be read`)
    return
  }
  const rows = parsed(bytes.toString())
  if (!Array.isArray(rows)) return files.move(key, damagedName(key))
  for (const row of rows) if (typeof row?.id === 'string') table.put(row)
}

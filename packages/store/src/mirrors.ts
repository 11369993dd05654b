import { isRecord } from '#packages/contracts'
import { jsonForm, parsed } from './json-form.ts'
import { damagedName } from './keyed.ts'
import type { Files, OneFileTable, Row, Table } from './types.ts'

/**
 * The table with a JSON file for each row. The files change at the end of a batch, right before
 * its commit: a batch that fails leaves them as they were, and after a crash they are never
 * older than the table, which can be made from them. A new file is written before the old one
 * goes, so that a row is on the disk at every moment.
 */
export function filed<R extends Row>(
  table: Table<R>,
  files: Files,
  key: (row: R) => string,
): Table<R> {
  function atEnd(file: string, change: (before?: string) => void) {
    table.beforeCommit(() => {
      const before = files.readBytes(file)
      const isNew = !before && !files.exists(file)
      change(before?.toString())
      return () => {
        if (before) files.writeBytes(file, before)
        else if (isNew) files.remove(file)
      }
    })
  }

  /** `moved` is what the row’s new file holds. */
  function removeFile(old: R, moved: string | null = null) {
    atEnd(key(old), (text) => {
      // On a disk that takes “Notes” and “notes” for one name, this is the new file.
      if (text === moved) return
      // Another row may have taken the name.
      const holder = parsed(text ?? '')
      if (isRecord(holder) && holder.id !== old.id) return
      files.remove(key(old))
    })
  }

  return {
    ...table,
    put(row) {
      const file = key(row)
      const text = jsonForm(row)
      table.batch(() => {
        const old = table.get(row.id)
        table.put(row)
        atEnd(file, () => files.writeBytes(file, text))
        if (old && key(old) !== file) removeFile(old, text)
      })
      return row
    },
    del(id) {
      table.batch(() => {
        const old = table.get(id)
        table.del(id)
        if (old) removeFile(old)
      })
    },
    clear() {
      table.batch(() => {
        const rows = table.all()
        table.clear()
        for (const row of rows) removeFile(row)
      })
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

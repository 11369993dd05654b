import { readFileSync, rmSync, writeFileSync } from 'node:fs'
import { basename, dirname } from 'node:path'
import { parseJson } from '#packages/contracts'
import { within } from '#packages/os'
import { diskFiles } from './disk-files.ts'
import type { FileChanges, Files } from './types.ts'

interface Change {
  files: Files
  key: string
  /** Null removes the file. */
  text: string | null
}

/**
 * The files that one transaction changes, gathered until its end. A file is replaced whole, but a
 * crash between two of them could leave a row twice, or none of one whose name another has taken:
 * so several changes stand in the `log` until all are made, and the next start finishes them.
 */
export function fileChanges(log: string | null) {
  /** By the files’ absolute paths. */
  const changes = new Map<string, Change>()
  const undo: (() => void)[] = []
  let logged = false

  function set(files: Files, key: string, text: string | null) {
    changes.set(files.path(key), { files, key, text })
  }

  function make() {
    if (changes.size > 1 && log !== null) {
      const entries = [...changes].map(([path, { text }]) => ({ path, text }))
      // One that is cut short is no JSON, and nothing was changed yet.
      writeFileSync(log, JSON.stringify(entries))
      logged = true
    }
    const newTexts = new Set<string>()
    for (const { files, key, text } of changes.values()) {
      if (text === null) continue
      change(files, key, () => files.writeBytes(key, text))
      newTexts.add(text)
    }
    for (const { files, key, text } of changes.values()) {
      // On a disk that takes “Notes” and “notes” for one name, this can be a new file.
      if (text !== null || newTexts.has(files.readBytes(key)?.toString() ?? '')) continue
      change(files, key, () => files.remove(key))
    }
  }

  function change(files: Files, key: string, work: () => void) {
    const before = files.readBytes(key)
    const isNew = !before && !files.exists(key)
    work()
    undo.push(() => {
      if (before) files.writeBytes(key, before)
      else if (isNew) files.remove(key)
    })
  }

  const gathered: FileChanges = {
    read(files, key) {
      const change = changes.get(files.path(key))
      return change ? change.text : (files.readBytes(key)?.toString() ?? null)
    },
    write: set,
    remove: (files, key) => set(files, key, null),
  }

  return {
    ...gathered,
    make,
    takeBack() {
      for (const takeBack of undo.reverse()) {
        try {
          takeBack()
        } catch {
          // What can’t be taken back must not keep the others from it.
        }
      }
    },
    /** Comes last, however it went: an old log would undo what is written after it. */
    end() {
      if (logged && log !== null) rmSync(log, { force: true })
    },
  }
}

/** Where the changes of a database’s transaction are logged; a database in memory has no log. */
export function logOf(database: string | null) {
  return database && `${database}-files.json`
}

/** Makes the changes that a crash left in a database’s log, as far as they lie in these folders. */
export function finishFileChanges(database: string, folders: string[]) {
  const log = `${logOf(database)}`
  let text: string
  try {
    text = readFileSync(log, 'utf8')
  } catch {
    return
  }
  const changes = fileChanges(null)
  try {
    for (const { path, text: holds } of parseJson(text) as {
      path: string
      text: string | null
    }[]) {
      if (!folders.some((folder) => within(path, folder))) continue
      const files = diskFiles(dirname(path))
      if (holds === null) changes.remove(files, basename(path))
      else changes.write(files, basename(path), holds)
    }
    changes.make()
  } catch {
    // The files stay as the crash left them, and the indexes are made from those.
  } finally {
    rmSync(log, { force: true })
  }
}

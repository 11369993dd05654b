import { appendFileSync, renameSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { inspect } from 'node:util'
import { problemOf } from '#packages/contracts'
import { Clock, type Store } from '#packages/store'
import type { Engine } from './types/engine.ts'

/** The greatest size of a log, in bytes. */
const MOST = 20_000_000

/** In what others wrote they would command the terminal that shows it. */
const CONTROLS = /[^\P{Cc}\n\t]/gu

/**
 * The engine’s log: standard output, unless `quiet`, and engine.log in the home’s logs folder. A
 * full one becomes engine.old.log, in place of the one before.
 */
export function logOf(store: Store, { quiet = false } = {}): Engine['log'] {
  const file = store.memory ? undefined : join(store.paths.logs, 'engine.log')
  let size: number | undefined

  return (line, detail) => {
    // An error alone would be written as "{}".
    const plainDetail = detail instanceof Error ? problemOf(detail) : detail
    const more = typeof plainDetail === 'string' ? plainDetail : jsonOf(plainDetail)
    const text = `${line}${more === undefined ? '' : `\n  ${more}`}`.replace(CONTROLS, '')
    const entry = `${Clock.date().toISOString()} ${text}\n`
    if (!quiet) process.stdout.write(entry)
    if (!file) return
    try {
      size ??= statSync(file, { throwIfNoEntry: false })?.size ?? 0
      if (size > MOST) {
        size = 0
        renameSync(file, join(store.paths.logs, 'engine.old.log'))
      }
      size += entry.length
      appendFileSync(file, entry)
    } catch {
      // A full disk must not stop the work that was only telling about itself.
    }
  }
}

/** A circle or a bigint has no JSON, and telling of it must not fail. */
function jsonOf(detail: unknown): string | undefined {
  try {
    return JSON.stringify(detail)
  } catch {
    return inspect(detail)
  }
}

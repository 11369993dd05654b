import { readFileSync, statSync } from 'node:fs'
import { Clock } from '#packages/store'

/** Milliseconds after which a file is looked at again. */
const LOOK_EVERY = 5000

/**
 * What a file in the cache holds, read again when the file changed. `read` gets its JSON, undefined
 * while there is no such file.
 */
export function definitionFile<Value>(path: () => string, read: (saved: unknown) => Value) {
  let lookedAt = Number.NEGATIVE_INFINITY
  let last: { version: number | undefined; value: Value } | undefined

  return {
    path,

    read(): Value {
      const now = Clock.now()
      if (last && now - lookedAt < LOOK_EVERY) return last.value
      const file = path()
      const version = statSync(file, { throwIfNoEntry: false })?.mtimeMs
      if (!last || last.version !== version) {
        const saved = version === undefined ? undefined : JSON.parse(readFileSync(file, 'utf8'))
        last = { version, value: read(saved) }
      }
      lookedAt = now
      return last.value
    },

    /** After a save, which may fall into the same millisecond as the last one. */
    forget() {
      last = undefined
    },
  }
}

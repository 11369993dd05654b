import { readFileSync, statSync } from 'node:fs'
import { Clock } from '#packages/store'
import { studio } from '../../state/studio.ts'

/** Milliseconds after which a file is looked at again. */
const LOOK_EVERY = 5000

/**
 * What a file in the cache holds, read again when the file changed. `read` gets its JSON, undefined
 * while there is no such file. A file that can’t be used holds nothing, and the log tells it once.
 */
export function definitionFile<Value>(path: () => string, read: (saved: unknown) => Value) {
  let lookedAt = Number.NEGATIVE_INFINITY
  let last: { version: number | undefined; value: Value | undefined } | undefined

  return {
    path,

    read(): Value | undefined {
      const now = Clock.now()
      if (last && now - lookedAt < LOOK_EVERY) return last.value
      const file = path()
      const version = statSync(file, { throwIfNoEntry: false })?.mtimeMs
      if (!last || last.version !== version) {
        last = { version, value: undefined }
        try {
          const saved = version === undefined ? undefined : JSON.parse(readFileSync(file, 'utf8'))
          last.value = read(saved)
        } catch (error) {
          studio().e.log(`studio: ${file} can’t be used`, error)
        }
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

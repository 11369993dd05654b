import { parseJson } from '#packages/contracts'
import { damagedName } from './keyed.ts'
import type { Files } from './types.ts'

export interface JsonFile<T> {
  /** Null when the file is missing or damaged; throws when it is there and can’t be read. */
  read(): T | null
  /** Writes the file whole; throws, and leaves it as it is, when it can’t be read. */
  write(value: T): void
}

/**
 * A JSON file that is the only copy of what it holds: one that can’t be read isn’t written
 * either, and a damaged one is copied aside before the first write. `check` gives the value that
 * the JSON stands for, or undefined when it is none, which makes the file a damaged one:
 *
 *     const friends = jsonFile(files, 'friends.json', (json) => FRIENDS.safeParse(json).data)
 *     friends.write([...(friends.read() ?? []), ada])
 */
export function jsonFile<T>(
  files: Files,
  key: string,
  check: (json: unknown) => T | undefined,
): JsonFile<T> {
  /** Whether the next write can lose nothing: the file was read well, or written here. */
  let safe = false

  function look() {
    const bytes = files.readBytes(key)
    if (!bytes && files.exists(key)) throw new Error(`${files.path(key)} can’t be read`)
    const value = bytes ? check(parseJson(bytes.toString()) ?? null) : null
    safe = value !== undefined
    return { value: value ?? null, damaged: safe ? null : bytes }
  }

  return {
    read: () => look().value,
    write(value) {
      const damaged = safe ? null : look().damaged
      if (damaged) files.writeBytes(damagedName(key), damaged)
      files.writeJson(key, value)
      safe = true
    },
  }
}

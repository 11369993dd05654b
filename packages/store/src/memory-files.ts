import { join, sep } from 'node:path'
import { parseJson } from '#packages/contracts'
import { jsonForm } from './json-form.ts'
import { partsOf } from './keys.ts'
import type { Files } from './types.ts'

/**
 * A folder in memory. The map holds each file’s bytes by absolute path, so views on one map see
 * each other’s files; a folder is there as long as a file lies below it.
 */
export function memoryFiles(root: string, map = new Map<string, Uint8Array>()): Files {
  const path = (key: string) => join(root, ...partsOf(key))
  const folder = (key?: string) => (key ? path(key) : root)

  function put(key: string, content: string | Uint8Array) {
    map.set(path(key), typeof content === 'string' ? Buffer.from(content) : Buffer.from(content))
    return path(key)
  }

  function bytesOf(key: string) {
    const bytes = map.get(path(key))
    return bytes ? Buffer.from(bytes) : null
  }

  /** The paths of all files below, each from the folder. */
  function below(folder: string) {
    const start = folder.endsWith(sep) ? folder : folder + sep
    return [...map.keys()]
      .filter((file) => file.startsWith(start))
      .map((f) => f.slice(start.length))
  }

  /** The file at the path and all files below it. */
  const all = (path: string) => [
    ...(map.has(path) ? [path] : []),
    ...below(path).map((rest) => join(path, rest)),
  ]

  function moveTo(from: string, to: string, name: string) {
    if (all(to).length > 0) throw new Error(`"${name}" is there already`)
    for (const file of all(from)) {
      map.set(to + file.slice(from.length), map.get(file) as Uint8Array)
      map.delete(file)
    }
  }

  return {
    root,
    path,
    exists: (key) => all(path(key)).length > 0,
    readJson(key) {
      const bytes = bytesOf(key)
      return bytes && (parseJson(bytes.toString()) ?? null)
    },
    writeJson: (key, value) => put(key, jsonForm(value)),
    readBytes: bytesOf,
    writeBytes: put,
    list(key) {
      const entries = new Map<string, boolean>()
      for (const rest of below(folder(key))) {
        const [name = '', ...deeper] = rest.split(sep)
        entries.set(name, entries.get(name) || deeper.length > 0)
      }
      return [...entries]
        .map(([name, dir]) => ({ name, dir }))
        .sort((a, b) => (a.name < b.name ? -1 : 1))
    },
    walk: (key) =>
      below(folder(key))
        .map((rest) => (key ? `${key}/` : '') + rest.replaceAll(sep, '/'))
        .sort(),
    remove(key) {
      for (const file of all(path(key))) map.delete(file)
    },
    move: (from, to) => moveTo(path(from), path(to), to),
    moveOut(from, to) {
      if (map.get(to)?.length === 0) map.delete(to)
      moveTo(path(from), to, to)
    },
    at: (key) => memoryFiles(path(key), map),
  }
}

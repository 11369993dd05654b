import { readdir, realpath, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { within } from '#packages/os'
import type { DataRow } from '../../../types/bring.ts'

const LEFT_OUT = new Set(['.git', 'node_modules', '.DS_Store', '.venv', '__pycache__'])
/** Levels below the top. */
const MOST_LEVELS = 8
/** With so many files no further folder is listed. */
const MOST_FILES = 20_000

/** The files of a project’s folder. What can’t be read, or really lies elsewhere, is left out. */
export async function listFiles(folder: string, signal: AbortSignal): Promise<DataRow[]> {
  const top = await realpath(folder)
  const rows: DataRow[] = []

  /** `above` are the real folders on the way here: a link to one of them would go round for ever. */
  async function list(below: string, above: string[]) {
    if (rows.length >= MOST_FILES || above.length > MOST_LEVELS) return
    signal.throwIfAborted()
    const real = await realPlace(below)
    if (real === undefined || above.includes(real)) return
    const entries = await readdir(real, { withFileTypes: true }).catch(() => [])
    for (const entry of entries.sort((one, other) => (one.name < other.name ? -1 : 1))) {
      if (LEFT_OUT.has(entry.name)) continue
      const path = below ? `${below}/${entry.name}` : entry.name
      const file = await stat(join(top, path)).catch(() => undefined)
      if (file?.isDirectory()) await list(path, [...above, real])
      if (!file?.isFile() || (entry.isSymbolicLink() && !(await realPlace(path)))) continue
      rows.push({ path, bytes: file.size, changed: file.mtime.toISOString() })
    }
  }

  async function realPlace(path: string) {
    const real = await realpath(join(top, path)).catch(() => undefined)
    return real !== undefined && within(real, top) ? real : undefined
  }

  await list('', [])
  return rows
}

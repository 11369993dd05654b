import { createHash } from 'node:crypto'
import type { Dirent } from 'node:fs'
import { lstat, readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { perEngine } from '#packages/engine'
import { isReadCode } from '#packages/extension-sdk/src/read-code.ts'
import { readPlainFile } from '#packages/os'
import { Clock } from '#packages/store'

const TOO_LARGE = 4_000_000
const DIGITS = 16
/** Some disks keep times to 2 s: a file may change once more within them and look the same. */
const SETTLED = 2_000

interface Print {
  /** Changes with the file. */
  stamp: string
  print: string
}

/** By folder and path, so that a read hashes only what changed since the last one. */
const prints = perEngine(() => new Map<string, Map<string, Print>>())

/** By path, the fingerprint of each file of an extension’s code; `own` are the folders of its data. */
export async function filesOf(folder: string, own: string[]): Promise<Record<string, string>> {
  return Object.fromEntries(await printsBelow(folder, '', own))
}

/** One fingerprint for all that lies under `ui/`. */
export async function uiOf(folder: string): Promise<string> {
  const files = await printsBelow(folder, 'ui/', [])
  return digest(files.map(([path, print]) => `${path} ${print}`).join('\n'))
}

/** `top` is empty or ends with "/". */
async function printsBelow(folder: string, top: string, own: string[]) {
  const key = join(folder, top)
  const before = prints().get(key)
  const after = new Map<string, Print>()
  const files: [path: string, print: string][] = []

  for await (const path of pathsBelow(folder, top, own)) {
    const file = await printOf(join(folder, path), before?.get(path))
    if (!file) continue
    files.push([path, file.print])
    if (file.stamp) after.set(path, file)
  }

  prints().set(key, after)
  return files
}

async function* pathsBelow(folder: string, top: string, own: string[]): AsyncGenerator<string> {
  const entries = await entriesIn(join(folder, top))
  for (const entry of entries.sort((a, b) => (a.name < b.name ? -1 : 1))) {
    const path = `${top}${entry.name}`
    if (entry.name === 'dist' || !isReadCode(path, own)) continue
    if (entry.isDirectory()) yield* pathsBelow(folder, `${path}/`, own)
    else if (entry.isFile()) yield path
  }
}

async function entriesIn(folder: string): Promise<Dirent[]> {
  try {
    return await readdir(folder, { withFileTypes: true })
  } catch (error) {
    if (isGone(error)) return []
    throw error
  }
}

/** Undefined for a file that is too large, or gone by now. */
async function printOf(file: string, before: Print | undefined): Promise<Print | undefined> {
  try {
    const { size, mtimeMs, ctimeMs, ino } = await lstat(file)
    if (size >= TOO_LARGE) return undefined
    const stamp = `${size} ${mtimeMs} ${ctimeMs} ${ino}`
    if (before?.stamp === stamp) return before

    const hash = createHash('sha256')
    for await (const piece of readPlainFile(file)) hash.update(piece)
    const settled = Clock.now() - Math.max(mtimeMs, ctimeMs) > SETTLED
    return { stamp: settled ? stamp : '', print: hash.digest('hex').slice(0, DIGITS) }
  } catch (error) {
    if (isGone(error)) return undefined
    throw error
  }
}

function isGone(error: unknown) {
  const { code } = error as NodeJS.ErrnoException
  return code === 'ENOENT' || code === 'ENOTDIR'
}

function digest(text: string) {
  return createHash('sha256').update(text).digest('hex').slice(0, DIGITS)
}

import { mkdir, symlink, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { bytesOf, isWorkingFile } from '../../working-files.ts'
import type { ScriptWhere } from '../types.ts'
import { STOPPED } from '../under-way.ts'
import { runWalled } from './run-walled.ts'
import { lastWords } from './script-failure.ts'

/** The folder of a program that its scripts write to. */
export const FILES = 'files'

const COPY_MS = 5 * 60_000

/**
 * Lays out a program’s folder anew for one script: its working files as the run began with them,
 * and `files/`, for a check a copy of it. Nothing else is there: who may change it unasked would
 * change what runs. Both paths are real ones.
 */
export async function layOutProgram(
  from: string,
  to: string,
  { files, check, signal }: ScriptWhere,
): Promise<void> {
  for (const [path, file] of Object.entries(files).filter(([path]) => isWorkingFile(path))) {
    await mkdir(dirname(join(to, path)), { recursive: true })
    await writeFile(join(to, path), bytesOf(file))
  }
  if (check) await copyFolder(join(from, FILES), join(to, FILES), signal)
  else await symlink(join(from, FILES), join(to, FILES))
}

/** Behind a wall: a script that runs meanwhile may put a link to any file in the copy’s way. */
async function copyFolder(from: string, to: string, signal?: AbortSignal): Promise<void> {
  await mkdir(to)
  const wall = { write: [to], read: [from], allowNet: false }
  const options = { cwd: to, env: {}, timeoutMs: COPY_MS, signal }
  const copied = await runWalled('/bin/cp', ['-RPp', `${from}/.`, to], wall, options)
  if (copied.stopped) throw new Error(STOPPED)
  if (copied.code !== 0) throw new Error(`${FILES}/ could not be copied: ${lastWords(copied)}`)
}

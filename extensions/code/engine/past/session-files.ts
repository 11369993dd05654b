import { stat } from 'node:fs/promises'
import { basename, join } from 'node:path'
import { type HelperId, isSessionId } from '#packages/helpers'
import { claudeFolder, codexHome, namesIn } from './places.ts'

/** A file in which a helper keeps one of its sessions. */
export interface HelperFile {
  file: string
  helper: HelperId
  mtime: number
  size: number
}

const ENDING = '.jsonl'

/** The sessions that Claude Code ran in a folder. */
export async function claudeFiles(folder: string, env: NodeJS.ProcessEnv): Promise<HelperFile[]> {
  const sessions = await claudeFolder(folder, env)
  const names = (await namesIn(sessions)).filter((name) => name.endsWith(ENDING))
  return helperFiles(
    'claude-code',
    names.map((name) => join(sessions, name)),
  )
}

/** Claude Code’s own id of the session that a file holds. */
export function claudeId(file: string): string {
  return basename(file, ENDING)
}

/**
 * The paths of Codex’s sessions, newest first. They lie in a folder for each day; once there are
 * `most`, the day is finished and no other begun.
 */
export async function codexFiles(
  folder: string,
  env: NodeJS.ProcessEnv,
  most = 300,
): Promise<string[]> {
  const files: string[] = []
  for await (const day of newestDays(join(codexHome(folder, env), 'sessions'))) {
    files.push(...(await newest(day)).filter((path) => path.endsWith(ENDING)))
    if (files.length >= most) break
  }
  return files
}

/** The file of one of Codex’s `most` latest sessions. */
export async function codexFile(
  id: string,
  folder: string,
  env: NodeJS.ProcessEnv,
  most: number,
): Promise<string | undefined> {
  if (!isSessionId(id)) return undefined
  const files = await codexFiles(folder, env, most)
  return files.find((file) => file.endsWith(`${id}${ENDING}`))
}

/** Without those that can’t be looked at. */
export async function helperFiles(
  helper: HelperId,
  paths: readonly string[],
): Promise<HelperFile[]> {
  const files = await Promise.all(
    paths.map(async (file) => {
      const entry = await stat(file).catch(() => undefined)
      return entry?.isFile() ? [{ file, helper, mtime: entry.mtimeMs, size: entry.size }] : []
    }),
  )
  return files.flat()
}

async function* newestDays(sessions: string): AsyncGenerator<string> {
  for (const year of await newest(sessions)) {
    for (const month of await newest(year)) yield* await newest(month)
  }
}

/** What lies in a folder, the greatest name first. */
async function newest(folder: string): Promise<string[]> {
  const names = await namesIn(folder)
  return names
    .sort()
    .reverse()
    .map((name) => join(folder, name))
}

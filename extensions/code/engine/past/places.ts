import { readdir } from 'node:fs/promises'
import { homedir } from 'node:os'
import { join, resolve } from 'node:path'

/** Claude Code cuts the names of its folders here, and puts a hash of the whole path behind. */
const LONGEST = 200

/**
 * Where Claude Code keeps the sessions that it ran in a folder, which is given with its links
 * resolved: https://code.claude.com/docs/en/claude-directory
 */
export async function claudeFolder(folder: string, env: NodeJS.ProcessEnv): Promise<string> {
  const home = resolve(folder, env.CLAUDE_CONFIG_DIR || join(userHome(env), '.claude'))
  const projects = join(home, 'projects')
  const name = folder.replace(/[^A-Za-z0-9]/g, '-')
  if (name.length <= LONGEST) return join(projects, name)
  const start = `${name.slice(0, LONGEST)}-`
  const names = await namesIn(projects)
  return join(projects, names.find((one) => one.startsWith(start)) ?? start)
}

/** Codex’s own home, which may be named from the folder that it works in. */
export function codexHome(folder: string, env: NodeJS.ProcessEnv): string {
  return resolve(folder, env.CODEX_HOME || join(userHome(env), '.codex'))
}

/** None when the folder isn’t there or can’t be read. */
export async function namesIn(folder: string): Promise<string[]> {
  try {
    return await readdir(folder)
  } catch {
    return []
  }
}

function userHome({ HOME, USERPROFILE }: NodeJS.ProcessEnv): string {
  return (process.platform === 'win32' ? USERPROFILE : HOME) || homedir()
}

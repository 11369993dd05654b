import { readFileSync } from 'node:fs'
import { homedir } from 'node:os'
import { dirname, join } from 'node:path'

/*
 * The two folders that everything else is found from: the app’s own, with what it ships, and
 * the person’s home, with what they keep.
 */

/** How many folders are looked at, the first one included. */
const LEVELS = 8

/**
 * The folder with the assets and tools the app ships; in a checkout the workspace’s root. It is
 * looked for from where the running code lies: the working folder may be anybody’s.
 */
export function appRoot(env: NodeJS.ProcessEnv = process.env, from = import.meta.dirname): string {
  if (env.TESSARY_ROOT) return env.TESSARY_ROOT
  let folder = from
  for (let level = 0; level < LEVELS; level++) {
    if (isWorkspace(folder)) return folder
    const above = dirname(folder)
    if (above === folder) break
    folder = above
  }
  return from
}

export function appHome(env: NodeJS.ProcessEnv = process.env): string {
  return env.TESSARY_HOME || env.TESSARY_PROFILE || join(homedir(), '.thetessary')
}

function isWorkspace(folder: string) {
  try {
    return readFileSync(join(folder, 'package.json'), 'utf8').includes('"workspaces"')
  } catch {
    return false
  }
}

import { readdirSync } from 'node:fs'
import { homedir } from 'node:os'
import { delimiter, dirname, join } from 'node:path'
import { canRun, findOnPath, helperBin, helperEnv, helperPath } from '#packages/os'
import type { DriverOptions } from '../types.ts'
import { ID } from './models.ts'

const USUAL = ['/opt/homebrew/bin', '/usr/local/bin']

/** Where the program is, and the environment that it runs with. */
export function codexProgram({ home, env }: Pick<DriverOptions, 'home' | 'env'>) {
  const ownBin = () => helperBin(ID, 'codex', { env, home, pkg: '@openai/codex' })

  function where(): string | undefined {
    const named = (env ?? process.env).TESSARY_CODEX_BIN
    if (named) return canRun(named) ? named : undefined
    const own = ownBin()
    if (canRun(own)) return own
    const found = findOnPath('codex', { env })
    if (found) return found
    const more = [...USUAL, ...nodeFolders()].map((folder) => join(folder, 'codex'))
    return more.find((file) => canRun(file))
  }

  /** npm installs it as a script: the Node that it came with lies beside it, and ours is the last. */
  function envOf(bin: string, base: NodeJS.ProcessEnv = env ?? process.env) {
    const path = helperPath(base.PATH, { env, home })
    return { ...helperEnv(base), PATH: `${dirname(bin)}${delimiter}${path}`, NO_COLOR: '1' }
  }

  return { ownBin, where, envOf }
}

/** The programs of each Node that nvm installed, the newest first. */
export function nodeFolders(home = homedir()): string[] {
  const versions = join(home, '.nvm', 'versions', 'node')
  try {
    return readdirSync(versions)
      .sort((a, b) => b.localeCompare(a, 'en', { numeric: true }))
      .map((version) => join(versions, version, 'bin'))
  } catch {
    return []
  }
}

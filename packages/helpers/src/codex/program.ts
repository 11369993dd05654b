import { join } from 'node:path'
import { canRun, findOnPath, helperBin } from '#packages/os'
import { placeFolders } from '../shared/place-folders.ts'
import { scriptEnv } from '../shared/script-env.ts'
import type { DriverOptions } from '../types.ts'
import { ID } from './models.ts'

const PLACES = ['/opt/homebrew/bin', '/usr/local/bin', '~/.nvm/versions/node/*/bin']

/** Where the program is, and the environment that it runs with. */
export function codexProgram({ home, env }: Pick<DriverOptions, 'home' | 'env'>) {
  const ownBin = () => helperBin(ID, 'codex', { env, home, pkg: '@openai/codex' })

  function where(): string | undefined {
    const fromEnv = (env ?? process.env).TESSARY_CODEX_BIN
    if (fromEnv) return canRun(fromEnv) ? fromEnv : undefined
    const own = ownBin()
    if (canRun(own)) return own
    const onPath = findOnPath('codex', { env })
    if (onPath) return onPath
    const more = PLACES.flatMap((place) => placeFolders(place)).map((folder) =>
      join(folder, 'codex'),
    )
    return more.find((file) => canRun(file))
  }

  const envOf = (bin: string, base = env ?? process.env) => scriptEnv(bin, base, { home, env })

  return { ownBin, where, envOf }
}

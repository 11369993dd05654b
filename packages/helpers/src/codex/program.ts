import { join } from 'node:path'
import { canRun, findOnPath } from '#packages/os'
import { ownProgram } from '../catalogue/own-install.ts'
import { programOf } from '../catalogue/table.ts'
import { placeFolders } from '../shared/place-folders.ts'
import { scriptEnv } from '../shared/script-env.ts'
import type { DriverOptions } from '../types.ts'
import { ID } from './models.ts'

const PLACES = ['/opt/homebrew/bin', '/usr/local/bin', '~/.nvm/versions/node/*/bin']

/** Where the program is, and the environment that it runs with. */
export function codexProgram({ home, env }: Pick<DriverOptions, 'home' | 'env'>) {
  const ownBin = () => ownProgram(ID, { env, home })
  const program = programOf(ID)

  function where(): string | undefined {
    const fromEnv = (env ?? process.env).TESSARY_CODEX_BIN
    if (fromEnv) return canRun(fromEnv) ? fromEnv : undefined
    const own = ownBin()
    if (canRun(own)) return own
    const onPath = findOnPath(program, { env })
    if (onPath) return onPath
    const more = PLACES.flatMap((place) => placeFolders(place)).map((folder) =>
      join(folder, program),
    )
    return more.find((file) => canRun(file))
  }

  const envOf = (bin: string, base = env ?? process.env) => scriptEnv(bin, base, { home, env })

  return { ownBin, where, envOf }
}

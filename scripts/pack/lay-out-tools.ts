import { cpSync, existsSync, mkdirSync, readdirSync, realpathSync, symlinkSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { useComputerTools } from '../../engine/computer-tools.ts'
import { ROOT } from '../build-files.ts'
import type { PutFile } from './copy-tree.ts'

const WINDOWS = process.platform === 'win32'

/**
 * The programs that the app brings along, taken from the computer that packs it. What isn’t there
 * is left out: the app then says which tool its build lacks.
 */
export function layOutTools(folder: string, putFile: PutFile): void {
  // They are found as a checkout’s engine finds them, which also builds the wall.
  const { TESSARY_PACKAGED: _packaged, ...env } = process.env
  useComputerTools(env)
  mkdirSync(folder, { recursive: true })
  layOutNode(join(folder, 'node'), putFile, env.TESSARY_NPM)
  layOutGit(join(folder, 'git'))
  if (env.TESSARY_UV) cpSync(realpathSync(env.TESSARY_UV), join(folder, WINDOWS ? 'uv.exe' : 'uv'))
  else console.warn('This build gets no uv: it isn’t on this computer.')
  if (process.platform === 'linux') layOutWall(folder)
}

/** The Node.js that runs this, and the computer’s npm, placed as Node.js’ own downloads have them. */
function layOutNode(folder: string, putFile: PutFile, npm?: string) {
  const node = join(folder, WINDOWS ? 'node.exe' : 'bin/node')
  mkdirSync(dirname(node), { recursive: true })
  putFile(realpathSync(process.execPath), node)
  if (!npm) {
    console.warn('This build gets no npm: it isn’t on this computer.')
    return
  }
  const packages = join(folder, WINDOWS ? 'node_modules' : 'lib/node_modules')
  cpSync(packageOfNpm(npm), join(packages, 'npm'), { recursive: true, dereference: true })
  for (const name of ['npm', 'npx']) {
    if (WINDOWS) cpSync(join(packages, `npm/bin/${name}.cmd`), join(folder, `${name}.cmd`))
    else symlinkSync(`../lib/node_modules/npm/bin/${name}-cli.js`, join(folder, 'bin', name))
  }
}

function packageOfNpm(program: string) {
  return WINDOWS
    ? join(dirname(program), 'node_modules/npm')
    : join(dirname(realpathSync(program)), '..')
}

/**
 * A Git that can be moved comes from the folder `TESSARY_PACK_GIT`. Linux has its own, which the
 * Debian package asks for.
 */
function layOutGit(folder: string) {
  const source = process.env.TESSARY_PACK_GIT
  if (source) cpSync(source, folder, { recursive: true, verbatimSymlinks: true })
  else if (process.platform === 'linux') {
    mkdirSync(join(folder, 'bin'), { recursive: true })
    symlinkSync('/usr/bin/git', join(folder, 'bin/git'))
  } else console.warn('This build gets no Git: TESSARY_PACK_GIT names no folder.')
}

/** What walls commands in, and the library that it preloads. */
function layOutWall(folder: string) {
  const built = join(ROOT, 'packages/sandbox/dist')
  const files = existsSync(built) ? readdirSync(built) : []
  for (const name of files.filter((name) => /^tessary-wall(?:\.so)?$/.test(name))) {
    cpSync(join(built, name), join(folder, name))
  }
}

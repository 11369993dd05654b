import { badInput, TessaryError } from '#packages/contracts'
import { perEngine } from '#packages/engine'
import { changed } from '../../state/changed.ts'
import { lab } from '../../state/lab.ts'
import type { Program } from '../../types/bench.ts'
import type { PackageAnswer, PackageChange } from '../../types/play-settings.ts'
import type { PtyExit } from '../../types/pty.ts'
import { playName } from '../play-tools.ts'
import { playground } from '../session/playground.ts'
import { startOnce } from '../session/sessions.ts'
import { benchPython, ownNpm, ownUv } from './package-tools.ts'

type PackageTool = PackageChange['tool']

/** A package by its name, with a scope, extras or a version perhaps. It never begins with a dash. */
const PACKAGE = /^(?:@[A-Za-z\d._~-]+\/)?[A-Za-z\d][A-Za-z\d@._\-[\],<>=!~^*+]*$/
/** A file of Documents, which an agent may have written: https://docs.npmjs.com/cli/commands/npm-install */
const ARCHIVE = /\.(?:tgz|tar|gz|zip|whl)$/i

/** The latest of each tool. */
const changes = perEngine(() => new Map<string, PackageChange>())

/** Null for one without packages too. */
export function changeOf(tool: string): PackageChange | null {
  return changes().get(tool) ?? null
}

/** Adds or removes a package of Python or Node, on the card "env:<tool>". */
export async function changePackage(
  tool: string,
  verb: PackageChange['verb'],
  name: string,
): Promise<PackageAnswer> {
  if (!hasPackages(tool)) throw noPackages(tool)
  const wish = name.trim()
  if (!PACKAGE.test(wish) || ARCHIVE.test(wish)) {
    const fix = 'A name as its index lists it, such as pandas or tsx; a version may follow.'
    throw badInput(`“${wish}” isn’t a package’s name.`, { fix })
  }
  // Nothing is awaited between this look and the start.
  const key = `env:${tool}`
  const { sessions, starting } = playground()
  const whose = `${playName(tool)}’s packages`
  if (starting.has(key) || sessions.get(key)?.state === 'open') {
    throw conflict(`A change to ${whose} is going: wait for it, or stop it.`)
  }
  const { words, ...program } = (tool === 'python' ? uvChange : npmChange)(verb, wish)

  const { log, now } = lab()
  const change: PackageChange = {
    tool,
    verb,
    name: wish,
    words,
    state: 'going',
    code: null,
    started: now(),
    ms: null,
  }
  changes().set(tool, change)
  try {
    const view = await startOnce(key, {
      ...program,
      words,
      to: tool === 'python' ? 'uv' : 'npm',
      where: `${whose} · on this computer`,
      what: 'the change of packages',
      onEnd: (exit) => endChange(change, exit),
    })
    log(
      `lab: ${verb === 'add' ? 'adding' : 'removing'} ${wish} ${verb === 'add' ? 'to' : 'from'} ${whose}: ${words}`,
    )
    changed('env', tool)
    return { words, view, change }
  } catch (error) {
    change.state = 'failed'
    throw error
  }
}

function hasPackages(tool: string): tool is PackageTool {
  return tool === 'python' || tool === 'node'
}

function noPackages(tool: string) {
  return badInput(
    tool === 'terminal'
      ? 'The Terminal has no packages of its own: its programs install from its settings card, under Programs.'
      : `“${tool}” has no packages here: Python and Node have.`,
  )
}

const conflict = (line: string) => new TessaryError(line, { status: 409 })

type Change = Program & { words: string }

function uvChange(verb: PackageChange['verb'], name: string): Change {
  const python = benchPython()
  if (!python) throw conflict('Lab’s Python isn’t set up yet: get it ready from Lab’s home.')
  const uv = ownUv()
  if (!uv) throw conflict('The Tessary’s uv isn’t here, so the bench’s packages can’t change.')
  // Building a package would run its code outside the wall.
  const step = verb === 'add' ? ['install', '--no-build'] : ['uninstall']
  return {
    ...uv,
    args: [...uv.args, 'pip', ...step, '--python', python, name],
    words: `uv pip ${step[0]} ${name}`,
  }
}

function npmChange(verb: PackageChange['verb'], name: string): Change {
  const npm = ownNpm()
  if (!npm) throw conflict('The Tessary’s npm isn’t here, so Node’s global packages can’t change.')
  const step = verb === 'add' ? 'install' : 'uninstall'
  return { ...npm, args: [...npm.args, step, '-g', name], words: `npm ${step} -g ${name}` }
}

function endChange(change: PackageChange, { code, signal }: PtyExit) {
  const { tool, words, started } = change
  if (changeOf(tool) !== change) return
  const { log, now } = lab()
  const isDone = code === 0
  Object.assign(change, { state: isDone ? 'done' : 'failed', code, ms: now() - started })
  log(`lab: “${words}” ${isDone ? 'ended well' : `didn’t (exit ${code ?? signal})`}`)
  changed('env', tool)
  changed('play', `env:${tool}`, true)
}

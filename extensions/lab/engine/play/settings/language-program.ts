import { dirname } from 'node:path'
import { TessaryError } from '#packages/contracts'
import { findOnPath } from '#packages/os'
import { lab } from '../../state/lab.ts'
import { versionOf } from '../../tools/found-tools.ts'
import type { PlaygroundSettings } from '../../types/catalogue.ts'
import type { ToolProgram } from '../../types/play.ts'
import { playName } from '../play-tools.ts'
import { overArgs, overFor, redisWords } from './over.ts'
import { programHere } from './program-here.ts'
import { irbrc } from './rc-files.ts'

/** The REPL of a language, or Redis’s command line. */
export async function languageProgram(
  tool: string,
  settings: PlaygroundSettings,
  env: Record<string, string>,
): Promise<ToolProgram> {
  const instead = lab().options.play?.[tool] ?? {}
  const { cmd, version } = instead.cmd
    ? { cmd: instead.cmd, version: '' }
    : await replHere(tool, settings.program, env.PATH ?? '')
  const { args = [], start = [], startBy } = settings
  const over = overFor(tool)
  const name = [playName(tool), version].filter(Boolean).join(' ')
  return {
    cmd,
    args: [...args, ...overArgs(tool, over), ...(instead.args ?? [])],
    env: {
      ...env,
      ...settings.env,
      ...(startBy === 'rc' ? { IRBRC: irbrc(start) } : {}),
      ...instead.env,
    },
    ends: instead.ends ?? settings.ends,
    name: instead.name ?? (tool === 'redis' ? `${name} · ${redisWords(over)}` : name),
  }
}

/** `program` is the REPL’s own, of the same install: "irb" for Ruby. */
async function replHere(tool: string, program: string | undefined, path: string) {
  const here = await programHere(tool)
  const version = versionOf(here.version, playName(tool)).replace(/^v/, '')
  if (!program) return { cmd: here.path, version }
  const folder = dirname(here.path)
  const cmd =
    findOnPath(program, { env: { PATH: folder } }) ?? findOnPath(program, { env: { PATH: path } })
  if (cmd) return { cmd, version }
  throw new TessaryError(
    `${playName(tool)} is here, but its ${program} isn’t beside it (${folder}) or on the PATH.`,
    { status: 409 },
  )
}

import { lab } from '../../state/lab.ts'
import type { PlaygroundSettings } from '../../types/catalogue.ts'
import type { ToolProgram } from '../../types/play.ts'
import { playName } from '../play-tools.ts'
import { programHere } from './program-here.ts'

/** The shell of a database, over what the person chose. */
export async function databaseProgram(
  tool: string,
  settings: PlaygroundSettings,
  env: Record<string, string>,
): Promise<ToolProgram> {
  const instead = lab().options.play?.[tool] ?? {}
  const program = instead.cmd ? { path: instead.cmd, version: '' } : await programHere(tool)
  const [version] = /\d+(?:\.\d+)+/.exec(program.version) ?? []
  const lines = settings.startBy === 'cmd' ? (settings.start ?? []) : []
  return {
    cmd: program.path,
    args: [
      ...(settings.args ?? []),
      ...(instead.args ?? []),
      ...lines.flatMap((line) => ['-cmd', line]),
    ],
    env: { ...env, ...instead.env },
    ends: instead.ends ?? settings.ends,
    name: instead.name ?? [playName(tool), version].filter(Boolean).join(' '),
  }
}

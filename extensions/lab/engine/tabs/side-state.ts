import { line, present } from '#packages/contracts'
import { fileSettingsOf } from '../../catalogue/tools.ts'
import { goKey } from '../files/execute/goes.ts'
import { viewedFile } from '../files/viewed-file.ts'
import { isToolKey } from '../places/sessions.ts'
import { playName } from '../play/play-tools.ts'
import { readTool } from '../play/session/views.ts'
import type { Side, SideState } from '../types/tabs.ts'
import { overWords } from './over-words.ts'
import { isRestarted } from './side-seam.ts'

/** Letters of a card’s last line. */
const MOST = 120

/** What the agent beside a tab is told of it, as it is now. */
export async function toolStateOf(side: Side): Promise<SideState> {
  const restarted = isRestarted(side.at) || undefined
  switch (side.kind) {
    case 'terminal':
    case 'repl':
    case 'database':
      return present({ ...cardState(side), restarted })
    default:
      return present({ ...(await fileState(side)), restarted })
  }
}

function cardState({ kind, name, tool = '' }: Side): SideState {
  const { state, program, where, blocks } = readTool(tool)
  const isClosed = state === 'closed'
  const last = blocks.at(-1)
  const before = `${program} · in `
  return present({
    kind,
    tool,
    name,
    program: isClosed ? '' : program,
    where: where.startsWith(before) ? where.slice(before.length) : '',
    state,
    card:
      isClosed || kind === 'terminal'
        ? undefined
        : present({
            count: blocks.length,
            last: last && {
              line: line(last.input.trim().split('\n')[0], MOST),
              failed: last.failed,
            },
          }),
    over: kind === 'database' ? overWords(tool) : undefined,
  })
}

async function fileState({ at, kind, name, tool, path, place, ext }: Side): Promise<SideState> {
  // A tool’s tab may have gone on to another file.
  const viewed =
    kind === 'open' ? undefined : await viewedFile(tool, isToolKey(at) ? undefined : path)
  const { path: current = path, ...file } = viewed ?? {}
  const isFile = kind === 'file' && tool !== undefined
  const onCard = isFile && fileSettingsOf(tool)?.by === 'console'
  return present({
    kind,
    tool: tool ?? '',
    name: isFile ? playName(tool) : name,
    program: '',
    where: '',
    state: 'closed' as const,
    path: current,
    file: viewed && (file as SideState['file']),
    place,
    ext,
    goes: isFile ? (onCard ? tool : goKey(tool)) : undefined,
  })
}

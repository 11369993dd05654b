import { setImmediate as nextTurn } from 'node:timers/promises'
import type { TerminalProcess } from '../../types/pty.ts'
import { type Families, statOf, terminalProcesses } from './terminal-processes.ts'
import { printedBy, printedNow } from './terminal-program.ts'

/** The processes on these terminals, read in one pass while the engine waits. */
export function familyNow(ttys: readonly string[]): Families {
  if (process.platform === 'win32') return new Map()
  if (process.platform !== 'linux') {
    return new Map(ttys.map((tty) => [tty, familyIn(printedNow('ps', listing(tty)))]))
  }
  const look = terminalProcesses(ttys)
  for (;;) {
    const step = look.next()
    if (step.done) return step.value
  }
}

/** The processes on a terminal; the engine goes on meanwhile. */
export async function familyOf(tty: string | undefined): Promise<TerminalProcess[]> {
  if (!tty || process.platform === 'win32') return []
  if (process.platform !== 'linux') return familyIn(await printedBy('ps', listing(tty)))
  const look = terminalProcesses([tty])
  for (;;) {
    const step = look.next()
    if (step.done) return step.value.get(tty) ?? []
    await nextTurn()
  }
}

/** The groups on a card’s terminal that its own program doesn’t lead. */
export function groupsOf(family: TerminalProcess[], own: number | undefined): number[] {
  const engine = family.find(({ pid }) => pid === process.pid)?.pgid
  const groups = new Set(family.map(({ pgid }) => pgid))
  return [...groups].filter((group) => group > 1 && group !== own && group !== engine)
}

/** Who has the terminal in place of the card’s own program. */
export function frontOf(
  family: TerminalProcess[],
  own: number | undefined,
): TerminalProcess | undefined {
  const others = groupsOf(family, own)
  return family.find(({ pgid, tpgid }) => pgid === tpgid && others.includes(pgid))
}

/** The engine’s own group, which must never be signalled. */
export function engineGroup(): number {
  return process.platform === 'linux'
    ? statOf('self').pgid
    : Number(printedNow('ps', ['-o', 'pgid=', '-p', String(process.pid)]))
}

const listing = (tty: string) => [
  '-t',
  tty.replace(/^\/dev\//, ''),
  '-o',
  'pid=,pgid=,tpgid=,command=',
]

function familyIn(printed: string): TerminalProcess[] {
  const rows = printed.matchAll(/^\s*(\d+)\s+(-?\d+)\s+(-?\d+)\s+(.*)$/gm)
  return Array.from(rows, ([, pid, pgid, tpgid, command = '']) => ({
    pid: Number(pid),
    pgid: Number(pgid),
    tpgid: Number(tpgid),
    command: command.trim(),
  }))
}

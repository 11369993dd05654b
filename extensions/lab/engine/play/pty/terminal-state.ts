import { notBuilt } from '../../not-built.ts'

/** Whether the terminal’s foreground program waits for an answer. Null when that can’t be told. */
export async function waitsOnTerminal(tty: string): Promise<boolean | null> {
  return notBuilt('whether a program waits on its terminal', tty)
}

/** Whether the terminal is in raw mode, as line editors have it. Null when that can’t be told. */
export async function termRaw(tty: string): Promise<boolean | null> {
  return notBuilt('a terminal’s mode', tty)
}

/** Whether another program than the shell `pid` holds the terminal. Null when that can’t be told. */
export async function terminalBusy(tty: string, pid: number): Promise<boolean | null> {
  return notBuilt('whether the shell is busy', tty, pid)
}

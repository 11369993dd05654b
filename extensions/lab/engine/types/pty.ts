import type { Program } from './bench.ts'

export interface PtyExit {
  code: number | null
  signal: string | null
}

export interface PtyRequest extends Program {
  cwd: string
  rows: number
  cols: number
}

/** A program on a terminal of its own. */
export interface Pty {
  pid(): number | undefined
  /** The terminal’s device. */
  tty(): string | undefined
  write(text: string): void
  resize(rows: number, cols: number): void
  /** To the program’s group. */
  signal(name: NodeJS.Signals): void
  /** Hangs up, and kills after so many milliseconds. */
  kill(grace?: number): Promise<PtyExit>
  /** Whole letters, in order. As `onExit`, it gives the way to stop listening. */
  onData(listener: (text: string) => void): () => void
  onExit(listener: (exit: PtyExit) => void): () => void
  exited(): boolean
  done: Promise<PtyExit>
}

/** A process on a card’s terminal. */
export interface TerminalProcess {
  pid: number
  /** Its group, and the terminal’s foreground group. */
  pgid: number
  tpgid: number
  command: string
}

/** What is asked before a card closes. */
export interface CloseFacts {
  program: string
  open: boolean
  /** The line that runs. */
  going: string | null
  /** The command of the Terminal’s foreground program. */
  front: string | null
}

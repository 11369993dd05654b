export interface ProgramResult {
  /** The exit code: 1 when a signal ended it, 127 when it couldn’t start. */
  code: number
  /** What it printed; of an endless program the last 64 million letters, as of `err`. */
  out: string
  /** What it wrote to standard error, or why it couldn’t start. */
  err: string
}

export interface ExecOptions {
  cwd?: string
  /** Written to its standard input, which is then closed. */
  input?: string
  /** Milliseconds until it is asked to end; 30,000 unless given. */
  timeout?: number
}

export interface SpawnOptions {
  input?: string
  /** Cuts each stream apart at this separator. */
  lines?: string | RegExp
  /** Our environment less the engine’s own keys, its own `PATH` and no standard input. */
  plain?: boolean
  /** Put over the environment that it gets. */
  env?: Record<string, string>
  /** `stop` ends all that it started too. On Windows it ends alone. */
  group?: boolean
}

/** With `lines` a hearer is also told whether the piece came from standard error. */
export type LineHearer = (line: string, fromError?: boolean) => void

/** A program that is heard while it runs. */
export interface LiveProgram {
  /** A hearer added late misses the lines before; one that throws still hears the next. */
  onLine(hearer: LineHearer): void
  done: Promise<ProgramResult>
  /** SIGTERM unless another signal is named. */
  stop(signal?: NodeJS.Signals): void
  running(): boolean
}

/** The one way to outside programs. A program that can’t start answers 127; nothing throws. */
export interface Programs {
  /** Answers once the program has closed, past its time-out too. */
  exec(command: string, args: string[], options?: ExecOptions): Promise<ProgramResult>
  spawn(command: string, args: string[], options?: SpawnOptions): LiveProgram
}

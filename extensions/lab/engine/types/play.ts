import type { Program } from './bench.ts'

/** How a program’s lines end, as its card reads them. */
export interface Ends {
  /** By the marks that a shell prints, or by the program’s prompts. */
  by: 'marks' | 'prompts'
  /** The main prompt, then those that ask for more of the line, exactly as printed. */
  prompts?: string[]
  /** Patterns for the main prompt and the others, where they change. */
  match?: [string, string]
  /** Patterns of a failure: on a block’s last line, and on any. */
  fails?: string[]
  failsAny?: string[]
  /** It prints no prompt for the further lines of an input. */
  silent?: boolean
}

/** A program in place of a tool’s own. */
export interface PlayProgram extends Partial<Program> {
  ends?: Ends
  name?: string
}

/** What is printed in one colour. */
export interface Span {
  t: string
  /** Classes: "c3 g12 b". */
  c?: string
  fg?: string
  bg?: string
}

/** A line that was typed, and what the program printed for it. */
export interface PromptBlock {
  n: number
  input: string
  out: Span[][]
  started: number
  ms: number | null
  going: boolean
  failed: boolean
  code: number | null
  screen?: 'alt' | 'ask'
  said?: string
  more?: true
  answer?: unknown
  rev: number
}

export interface PtyExit {
  code: number | null
  signal: string | null
}

/** A playground session as the window and agents read it. */
export interface PlayView {
  tool: string
  key: string
  experiment: string | null
  state: 'open' | 'ended' | 'closed'
  program: string
  where: string
  prompt: string
  next: string
  lang?: string
  ask?: string
  rev: number
  epoch: number
  blocks: PromptBlock[]
  screen: {
    on: 'alt' | 'ask' | 'term'
    lines: Span[][]
    program: string
    ended?: { code: number | null; ms: number }
  } | null
  raw?: { at: number; to: number; reset: boolean; text: string } | null
  /** Rows and columns. */
  size: [number, number]
  sent: string[]
  exit: PtyExit | null
  asks: { words: string; secret: boolean } | null
  to?: string
  go?: unknown
  title?: string
  gone?: true
}

export interface ScreenSize {
  rows?: number
  cols?: number
}

/** The command that installs a tool, on a terminal of its own. */
export interface InstallCommand {
  cmd: string
  args: string[]
  /** As it is shown. */
  words: string
  /** What runs, in words. */
  to: string
  where: string
  /** Told once, with the milliseconds that it took. */
  onEnd(exit: PtyExit, ms: number): void
}

/** Starts a tool’s install in the session "install:<id>". */
export type StartInstall = (
  id: string,
  command: InstallCommand,
  size: ScreenSize,
) => Promise<PlayView>

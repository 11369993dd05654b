import { join } from 'node:path'
import { helperProgram } from '../helper-program.ts'

/** What it does about one message: says words, prints a line, uses a tool, or asks to use one. */
export type Play =
  | string
  | { type: string; [field: string]: unknown }
  | ToolPlay
  | { asks: string; input?: object; output?: string }

interface ToolPlay {
  tool: string
  input?: object
  output?: string
  failed?: boolean
  ms?: number
  /** It goes on until this file is there. */
  until?: string
  /** The text of the changed file before; null for a new one. */
  before?: string | null
  /** It really writes the `content` that it is given at its `file_path`. */
  writes?: boolean
}

export interface FakeClaude {
  /** One for each message of the person, in their order; "Hi" when none is left. */
  plays?: Play[][]
  signedOut?: boolean
  help?: string
  /** Error lines for which it ends at once, by the flag that it is given. */
  refuses?: Record<string, string>
  /** What its cloud commands print. */
  cloud?: { out?: string; err?: string; exit?: number }
}

/**
 * Puts a Claude Code for tests into a home, where the engine finds it before any other: a small
 * program that speaks the real wire, for turns, sign-in and help. It is signed in, replays each
 * message, answers and ends with its input.
 */
export function fakeClaude(home: string, fake: FakeClaude = {}) {
  const program = join(import.meta.dirname, 'program.ts')
  return helperProgram(home, { id: 'claude-code', name: 'claude', program }, fake)
}

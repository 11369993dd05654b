import { join } from 'node:path'
import { helperProgram } from '../helper-program.ts'

/**
 * What it does in a turn: says words, runs a command, changes files, or notifies of anything. With
 * `asks` it does so only once it is answered; a refused command or change isn’t made.
 */
export type CodexPlay =
  | string
  | { runs: string; output?: string; exit?: number; ms?: number; asks?: boolean }
  | { changes: Record<string, 'add' | 'update' | 'delete'>; asks?: boolean }
  | { method: string; params: object; asks?: boolean }

export interface FakeCodex {
  /** What it does in each turn; says "Hi" when absent. */
  plays?: CodexPlay[]
  /** How its turns end; "completed" when absent. */
  ends?: { status: string; error?: object }
  /** Errors with which it answers requests, by their method. */
  refuses?: Record<string, object>
  /** What it prints as an error when it ends before it listens. */
  dies?: string
  /** What `login status` prints among warnings. */
  status?: string
  help?: string
  /** The catalogue of its models. */
  models?: object[]
}

/**
 * Puts a Codex for tests into a home, where the engine finds it before any other: a small program
 * that speaks the app server’s wire, for turns, sign-in and help. It is signed in, takes words while
 * it works, and ends with its input.
 */
export function fakeCodex(home: string, fake: FakeCodex = {}) {
  const program = join(import.meta.dirname, 'program.ts')
  return helperProgram(home, { id: 'codex', name: 'codex', program }, fake)
}

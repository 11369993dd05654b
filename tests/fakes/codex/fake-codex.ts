import { join } from 'node:path'
import { helperProgram } from '../helper-program.ts'

/**
 * What it does in a turn: says words, runs a command, changes files, has a sub-agent work, or notifies
 * of anything. With `asks` it does so only once it is answered; a refused command or change isn’t made.
 */
export type CodexPlay =
  | string
  | { runs: string; output?: string; exit?: number; ms?: number; asks?: boolean }
  | { changes: Record<string, ChangeKind | FilePatch>; asks?: boolean }
  | AgentPlay
  | { method: string; params: object; asks?: boolean }

export type ChangeKind = 'add' | 'update' | 'delete'

export interface FilePatch {
  type: ChangeKind
  /** The whole text of a file that is new or deleted, else hunks. */
  diff: string
}

/** It works beside the turn, also after its end. */
export interface AgentPlay {
  agent: string
  ms?: number
  /** A file that it writes when it has done its part. */
  writes?: string
  ends?: 'completed' | 'interrupted'
}

export interface FakeCodex {
  /** What it does in each turn; says "Hi" when absent. */
  plays?: CodexPlay[]
  /** The milliseconds until the model’s first output. */
  thinks?: number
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
 * it works, reads them after the step it is on, and ends with its input, whatever still works.
 */
export function fakeCodex(home: string, fake: FakeCodex = {}) {
  const program = join(import.meta.dirname, 'program.ts')
  return helperProgram(home, { id: 'codex', name: 'codex', program }, fake)
}

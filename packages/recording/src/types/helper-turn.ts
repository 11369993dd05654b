import type { HelperRequest } from './requests.ts'

/** `helpers/<i>.jsonl`: one run of a coding helper, its head on the first line. */
export interface HelperTurn {
  head: HelperTurnHead
  events: HelperEvent[]
}

export interface HelperTurnHead {
  helper: string
  request: HelperRequest
  key: string
  /** Milliseconds since the recording began. */
  at: number
  took: number
  /** Null when it had none. */
  code: number | null
  after: {
    /** Path below its folder to digest. */
    changed: Record<string, string>
    gone: string[]
  }
}

/**
 * At so many milliseconds: "in" is what was written to the helper, "out" and "err" what it printed,
 * a line each. "tool" is a call of the engine’s tools that it made, the JSON of its `ToolCall`;
 * "commit" a commit that it made, the JSON of its `HelperCommit`.
 */
export type HelperEvent = [at: number, kind: HelperEventKind, text: string]

export type HelperEventKind = 'in' | 'out' | 'err' | 'tool' | 'commit'

/** What a helper posted to the engine’s tool server; a replay posts it anew. */
export interface ToolCall {
  name: string
  arguments: Record<string, unknown>
  /** Those of ours in its answer, which later calls may name. */
  ids?: string[]
}

/** A replay makes it anew, from the files as the run left them. */
export interface HelperCommit {
  name: string
  email: string
  message: string
  /** Their paths below the helper’s folder. */
  files: string[]
}

/** The file that a wrapper script hands to the wrapper program. */
export type WrapperConfig = RecordConfig | PlayConfig

export interface RecordConfig {
  /** The helper’s own program. */
  realBin: string
  /** Where its runs are left for the recorder. */
  raw: string
  helper: string
  home: string
  /** The socket from which the demo mask is read. */
  mask?: string
}

export interface PlayConfig {
  /** The flow’s folder. */
  recording: string
  /** Through which wrappers and player tell each other of turns, misses and ids. */
  state: string
  helper: string
  home: string
  /** By which recorded waits are multiplied. */
  factor: number
  /** Waits pass in real time. */
  wait: boolean
}

/**
 * What the wrapper leaves of one run, in a file named by two numbers, "12-34.json". It is written
 * as the run goes on, each time whole. Files that changed lie beside it, as `blobs/<digest>`.
 */
export interface WrapperTurn {
  helper: string
  args: string[]
  /** Empty for what does no work in it, such as telling its version. */
  cwd: string
  /** The folder’s files before and after: path to digest. */
  before?: Record<string, string>
  after?: Record<string, string>
  /** Milliseconds since the epoch, on the machine’s clock. */
  start: number
  took: number
  /** Null while it runs, and when a signal ended it. */
  code?: number | null
  events: HelperEvent[]
}

/** A wrapper’s claim of a recorded turn: a file in `claims` of the state folder. */
export interface HelperClaim {
  helper: string
  folder: string
  /** "helpers/3.jsonl" */
  turn: string
}

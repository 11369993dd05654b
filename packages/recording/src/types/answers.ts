/*
 * What the world answered, as it is kept. Times are milliseconds since the request began. A text
 * over 65,536 letters, and whatever isn’t words, lies in `files` under its SHA-256, which stands in
 * the answer in its place.
 */

/** A piece of a stream; the 1 marks one of a program’s standard error. */
export type Chunk = [at: number, text: string] | [at: number, text: string, error: 1]

export interface KeptError {
  name: string
  message: string
  status?: number
}

export interface FetchAnswer {
  /** Absent when the request itself failed. */
  status?: number
  statusText?: string
  headers?: Record<string, string>
  /** One of `body` and `file`, unless it was streamed, failed or dropped. */
  body?: string
  file?: string
  /** When a streamed answer’s head came. */
  head?: number
  chunks?: Chunk[]
  /** How the request failed, or its body: a streamed one after its last piece. */
  error?: KeptError
  /** A read-only service answered with something else than JSON, which isn’t kept. */
  dropped?: 'not words'
}

export interface ExecAnswer {
  code: number
  out?: string
  outFile?: string
  err?: string
  errFile?: string
  /** The files that it made: path to digest. */
  made?: Record<string, string>
}

export interface SpawnAnswer extends ExecAnswer {
  chunks: Chunk[]
  /** When it was first asked to stop. */
  stopped?: number
}

export type BenchAnswer =
  | { value: unknown; chunks: Chunk[]; made?: Record<string, string> }
  | { error: KeptError; chunks: Chunk[] }

/** `since`: milliseconds since its socket was made. */
export type WhatsappAnswer = { value: unknown; since: number } | { error: KeptError; since: number }

export interface HelperAnswer {
  /** "helpers/3.jsonl" */
  turn: string
  code?: number
}

/*
 * What was asked, in its normal form: the same request of two runs compares equal. Whoever
 * normalises leaves out members that would be empty.
 */

export interface FetchRequest {
  /** In capitals. */
  method: string
  /** With its port. */
  host: string
  path: string
  /** One value as it is, several as a list. */
  query?: Record<string, unknown>
  /** The media type alone. */
  type?: string
  body?: unknown
}

/** A program run to its end. */
export interface ExecRequest {
  /** The program’s name, without its folder. */
  cmd: string
  args: string[]
  input?: string
  cwd?: string
}

/** A program heard while it runs. */
export interface SpawnRequest {
  cmd: string
  args: string[]
  input?: string
  plain?: true
  /** The separator as text. */
  lines?: string
}

/** A run of the Lab; `by` is who ran it. */
export type BenchRequest =
  | { kind: 'file'; experiment: string; file: string; args: string[]; by?: unknown }
  | { kind: 'snippet'; experiment: string; code: string; by?: unknown }

/** Sockets count from 0, and so do the events of each. */
export type WhatsappRequest =
  { socket: number; event: string; n: number } | WhatsappSend | WhatsappLogout

export interface WhatsappSend {
  socket: number
  send: { jid: string; text: string }
}

export interface WhatsappLogout {
  socket: number
  logout: true
}

/** One run of a coding helper. */
export interface HelperRequest {
  helper: string
  args: string[]
  folder: string
  /** The digest of the files that its folder held; "-" where nobody looked. */
  files: string
}

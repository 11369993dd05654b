import type {
  BenchAnswer,
  ExecAnswer,
  FetchAnswer,
  HelperAnswer,
  SpawnAnswer,
  WhatsappAnswer,
} from './answers.ts'
import type {
  BenchRequest,
  ExecRequest,
  FetchRequest,
  HelperRequest,
  SpawnRequest,
  WhatsappRequest,
} from './requests.ts'

/** One exchange with the world: a line of `calls.jsonl`. */
export type RecordedCall =
  | FetchCall
  | CallOf<'exec', ExecRequest, ExecAnswer>
  | CallOf<'spawn', SpawnRequest, SpawnAnswer>
  | CallOf<'bench', BenchRequest, BenchAnswer>
  | CallOf<'whatsapp', WhatsappRequest, WhatsappAnswer>
  | CallOf<'helper', HelperRequest, HelperAnswer>

export type CallSeam = RecordedCall['seam']

export interface CallOf<Seam extends string, Request, Answer> {
  /** Its place in the file, from 0. */
  n: number
  seam: Seam
  /** The service, the program’s name, "lab", "whatsapp" or the helper’s id. */
  who: string
  account: null
  request: Request
  /** The same for requests that differ in ids alone. */
  key: string
  /** The how manieth with this key, from 1. */
  turn: number
  /** Milliseconds since the recording began. */
  at: number
  took: number
  answer: Answer
  /** Dollars. */
  cost?: number
}

export interface FetchCall extends CallOf<'fetch', FetchRequest, FetchAnswer> {
  poll?: Poll
}

/** A look at how far a task is. Such looks are answered by time, not by turn. */
export interface Poll {
  /** The tasks’ UUIDs, joined by ",". */
  id: string
  /** Milliseconds since the request that began them. */
  since: number
  /** The number of that request. */
  from: number | null
}

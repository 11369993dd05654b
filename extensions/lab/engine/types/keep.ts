import type { DataColumn } from './bring.ts'
import type { RunRecord } from './runs.ts'
import type { KeptNote, ModelCard } from './shelf.ts'

/** What goes onto a shelf: exactly one of `model`, `step`, `table` and `tool`. */
export interface KeepAsk {
  /** Its name on the shelf; a step’s is its function’s. */
  name: string
  /** Paths of the place. A step may be a run’s number. */
  model?: string
  step?: string | number
  table?: string
  tool?: string
  /** Of a model. `classifies` are its labels, or one line of them. */
  how?: ModelCard['runs_with']
  function?: string
  classifies?: string[] | string
  predict?: string
  score?: string
  base?: string
  /** Of a step. */
  takes?: string
  gives?: string
  says?: string
  /** Of a tool. */
  version?: string
  source?: string
}

export interface Kept {
  kind: KeptNote['kind']
  name: string
  line: string
  /** The function that a model or step became. */
  function?: string
  /** "models/<name>". */
  path: string
  /** A table’s path in the place. */
  file?: string
}

/** What is known of a table. */
export interface TableShape {
  rows?: number
  columns?: DataColumn[]
}

/** What a fork would copy. */
export interface ForkPlan {
  experiment: string
  title: string
  /** The fork’s id. */
  name: string
  files: number
  bytes: number
  /** The bytes in words. */
  size: string
  /** "data/<name>": what it uses of the shelves. */
  shelf: string[]
  /** The last run’s number. */
  after?: number
}

export interface Forked extends Pick<ForkPlan, 'title' | 'files' | 'bytes' | 'shelf' | 'after'> {
  /** The new one’s id. */
  experiment: string
  from: string
  line: string
}

/** A card as a thing that a space holds. */
export interface CardInSpace {
  thing: string
  space: string
  line: string
  open: string
}

export interface RanAgain {
  record: RunRecord
  /** How many new ones there are. */
  cards: number
  line: string
}

import type { By } from '#packages/contracts'
import type { Worker } from '#packages/models'

/** How a run wants a page. */
export const PAGE_FORMS = ['html', 'text', 'picture', 'table'] as const
export type PageForm = (typeof PAGE_FORMS)[number]

/** A web page, as a program is given it. */
export interface WebPage {
  url: string
  /** Where the browser ended. */
  final: string
  status: number
  site: string
  at: number
  cached: boolean
  bytes: number
  html?: string
  title?: string
  text?: string
  tables?: WebTable[]
  /** The picture’s path in the place. */
  file?: string
}

export interface WebTable {
  columns: string[]
  rows: Record<string, string | number | null>[]
}

export interface RenderAsk {
  url: string
  picture: boolean
  /** Milliseconds. */
  timeout: number
}

export interface Rendered {
  url: string
  final: string
  status: number
  html: string
  png?: Uint8Array
}

/** A model that a run can ask. */
export interface ModelEntry {
  id: string
  name: string
  provider: string
  free: boolean
  price: string
  size?: number
}

export interface Estimate {
  model: string
  name: string
  prompts: number
  dollars: number
  free: boolean
  line: string
}

export interface ModelAnswers {
  /** In the order of the prompts, up to the first without one. */
  answers: string[]
  dollars: number
  /** Why the rest wasn’t asked. */
  refused?: string
}

/** Who thinks in an experiment or a side chat: `who.json` of its record. */
export interface WhoPill {
  by: By
  words: string
  at: number
}

export interface Chosen {
  worker: Worker
  by: By
  words: string
  /** Another one thought here until now. */
  changed: boolean
}

export interface Spent {
  minutes: number
  dollars: number
  bytes: number
  runs: number
  line: string
}

export interface Memory {
  /** Bytes, as `total`. */
  free: number
  total: number
}

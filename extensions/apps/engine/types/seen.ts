import type { Milestone } from './making.ts'

/* What changed in a folder while a turn wrote in it. */

/** What an extension’s folder showed at one read. */
export interface Seen {
  /** By path from the folder: the fingerprint of its bytes. */
  files: Record<string, string>
  /** The folders at its top that hold its data, as it declared them last. */
  own?: string[]
  fns: Record<string, { says: string; file: string }>
  /** By page file: the page’s name. */
  pages: Record<string, string>
  routes: string[]
  /** In words: "the internet", "Your work › Recipes". */
  reach: string[]
  /** Undefined while nothing was declared. */
  who?: { name: string; line: string; logo: string }
  /** What it declares could be read. */
  reads: boolean
}

/** What a written path stands for. */
export interface Piece {
  kind: 'extension' | 'function' | 'page' | 'file'
  name: string
  /** Only of a failure. */
  part?: 'logo'
}

/** A milestone that comes of a difference between two reads. */
export type Change = Milestone & {
  did: 'made' | 'changed' | 'out'
  kind: Exclude<Milestone['kind'], 'look'>
}

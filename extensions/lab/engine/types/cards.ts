import type { LabCard } from '#packages/contracts'

/** `results/<n>/shown.json`: a file of the place that is shown as a card. */
export interface ShownFile {
  path: string
  title: string
  kind: string
  /** When it was first shown. */
  at: number
  /** The Python file that wrote it, and the run. */
  made_by?: string
  run?: number
}

export type ShowAnswer =
  { ok: true; n: number; card: LabCard; path: string } | { ok: false; line: string }

/** A page of a table file’s rows. */
export interface FileRows {
  cols: { name: string; type: 'number' | 'text'; num?: true }[]
  /** In the order of `cols`. */
  rows: (string | number | null)[][]
  /** The first row given, from 0. */
  from: number
  /** All rows of the file. */
  total: number
}

export type ReplyPart = { kind: 'words'; text: string } | { kind: 'card'; card: LabCard }

/** A path of the Lab’s home that somebody named. */
export interface HomeFile {
  /** The real path. */
  at: string
  /** As it was named, from the home, with "/". */
  rel: string
  /** It is a folder. */
  place: boolean
}

import type { CatalogueState } from './catalogue.ts'

/** A notebook to import: its text, or a file of this computer. */
export interface NotebookAsk {
  text?: string
  path?: string
  /** The file’s name in the experiment. */
  name?: string
}

export interface ImportedNotebook {
  experiment: string
  title: string
  /** How many cells with code. */
  cells: number
  /** Those that were written. */
  files: string[]
  /** How many were shown. */
  cards: number
  line: string
}

/** A table of an HTML text. Columns may be called anything: fill rows through a Map. */
export interface HtmlTable {
  columns: string[]
  rows: Record<string, string | number | null>[]
}

export interface ExportedZip {
  /** Absolute. */
  path: string
  bytes: number
  line: string
}

/** A tool that runs in a window of its own, as its tab shows it. */
export interface WindowedCard {
  id: string
  name: string
  line: string
  mark: string | null
  /** It stands in Tools. */
  added: boolean
  /** Where its files lie in Documents; `new` names a new one. */
  place: { name: string; ext: string; made: boolean; new?: string } | null
  files: PlacedFile[]
  found: boolean
  /** Empty while it isn’t on this computer, as `how`. */
  version: string
  how: string
  /** How it could be installed. */
  state?: CatalogueState
}

export interface PlacedFile {
  /** From the Lab’s home. */
  path: string
  /** From the tool’s place. */
  name: string
}

export interface StartCommand {
  file: string
  args: string[]
}

export interface StartedTool extends StartCommand {
  id: string
  name: string
  /** The folder’s name in Documents. */
  place: string | null
  /** The folder was made for this start. */
  made: boolean
}

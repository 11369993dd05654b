/** One step from the lines `a` to the lines `b`; indices count from 0. */
export interface EditOp {
  op: '=' | '-' | '+'
  /** Its line in `a`; for an added line, the one it stands before. */
  a: number
  /** Its line in `b`; for a removed line, the one it stood before. */
  b: number
}

export interface DiffHunk {
  /** The numbers of its first line before and after, from 1; 0 when a patch gave none. */
  a: number
  b: number
  /** Each line behind its mark: a blank, "-" or "+". */
  lines: string[]
}

/** What changed in one file, as it is kept and shown. */
export interface FileDiff {
  /** As people read it, in the working folder. */
  path: string
  kind: 'new' | 'changed' | 'deleted'
  /** Counted before anything was clipped. */
  added: number
  removed: number
  hunks: DiffHunk[]
  /** Too large, or no text: there are no hunks. */
  large?: true
  /** How many lines the clip left out. */
  more?: number
  /** How many lines a cut read left out. */
  cut?: number
}

/** A finished tool use of a coding helper. */
export interface ToolUse {
  /** The helper’s own name of the tool. */
  tool: string
  input: unknown
  /** The working folder. */
  folder: string
  /** Makes a path as the helper gave it one as people read it. */
  shown(path: string): string
  /** The file’s text before, as the helper told it: null for no file, absent when untold. */
  before?: string | null
  /** From `snapshot`, taken before the tool ran. */
  was?: FileTexts
}

/** By the paths that a tool’s input names; null for no file, absent when it can’t be read. */
export type FileTexts = Record<string, string | null>

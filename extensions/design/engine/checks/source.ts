import { join } from 'node:path'
import { withoutComments } from '#packages/contracts'
import { textIn } from '../folder/write-changed.ts'

/** A file of a design as the checks read it. */
export interface Source {
  /** From the design’s folder. */
  path: string
  kind: 'css' | 'tsx' | 'ts' | 'other'
  text: string
  /** The text with blanks for its comments, so that lines and places stay true. */
  code: string
}

/** Undefined when there is no such file. */
export function readSource(dir: string, path: string): Source | undefined {
  const text = textIn(join(dir, path))
  if (text === undefined) return undefined
  const ending = /\.(css|tsx|ts)$/.exec(path)?.[1]
  const kind = (ending ?? 'other') as Source['kind']
  return { path, kind, text, code: kind === 'other' ? text : withoutComments(text, kind) }
}

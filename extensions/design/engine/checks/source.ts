import { join } from 'node:path'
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

/**
 * An escaped quote begins no string. Of those that nothing ends each would otherwise read on to the
 * end of the file.
 */
const STRING = /\\.|(["'])(?:\\.|(?!\1)[^\\\n])*\1/.source

/**
 * Strings are matched too, so that what looks like a comment in one stays: `accept="image/*"`. In
 * CSS an address needs no quotes, and only the long form is a comment.
 */
const CSS = new RegExp(String.raw`${STRING}|url\([^"')]{0,2000}\)|\/\*.*?(?:\*\/|$)`, 'gis')
/** Words on a screen stand without quotes: "http://…" and "image/*" are no comments there either. */
const CODE = new RegExp(
  String.raw`${STRING}|\`(?:\\.|[^\\\`])*\`|(?<!\w)\/\*.*?(?:\*\/|$)|(?<![:"'\`])\/\/[^\n]*`,
  'gs',
)

function withoutComments(text: string, kind: Source['kind']) {
  return text.replace(kind === 'css' ? CSS : CODE, (part) =>
    part.startsWith('/') ? part.replace(/[^\r\n]/g, ' ') : part,
  )
}

/** Answers the line of a place, from 1. Quick as long as the places asked for come in order. */
export function lineCounter(text: string): (at: number) => number {
  let line = 1
  let counted = 0
  return (at) => {
    if (at < counted) [line, counted] = [1, 0]
    for (let end = text.indexOf('\n', counted); end >= 0 && end < at; ) {
      line++
      counted = end + 1
      end = text.indexOf('\n', counted)
    }
    return line
  }
}

import type { FileDiff } from '#packages/diffs'
// By its path: the rest of that package reads files, which no page can.
import { hunksOf } from '#packages/diffs/src/hunks.ts'

/** Files by their paths; null for one that is no text. */
export type FileTexts = Readonly<Record<string, string | null>>

/**
 * What changed between two states of some files, a diff for each that did. Of what is no text only
 * `changed`, the paths that the view names, can tell it.
 */
export function filesDiffs(
  before: FileTexts,
  after: FileTexts,
  changed: readonly string[] = [],
): FileDiff[] {
  const paths = new Set([...Object.keys(after), ...Object.keys(before)])
  return [...paths].flatMap((path) => {
    const isUntold = before[path] === null && after[path] === null && changed.includes(path)
    return isUntold ? untold(path, 'changed') : (textsDiff(path, before[path], after[path]) ?? [])
  })
}

/** What changed between two states of a file; undefined stands for no file. */
export function textsDiff(
  path: string,
  before: string | null | undefined,
  after: string | null | undefined,
): FileDiff | undefined {
  if (before === after) return undefined
  const kind = before === undefined ? 'new' : after === undefined ? 'deleted' : 'changed'
  if (before === null || after === null) {
    return untold(path, kind)
  }
  const hunks = hunksOf(linesOf(before), linesOf(after))
  const marks = hunks.flatMap(({ lines }) => lines.map((line) => line[0]))
  return {
    path,
    kind,
    added: marks.filter((mark) => mark === '+').length,
    removed: marks.filter((mark) => mark === '-').length,
    hunks,
  }
}

/** It changed, and there are no lines that could show how. */
function untold(path: string, kind: FileDiff['kind']): FileDiff {
  return { path, kind, added: 0, removed: 0, hunks: [], large: true }
}

function linesOf(text = ''): string[] {
  const whole = text.replace(/\r?\n$/, '')
  return whole === '' ? [] : whole.split(/\r?\n/)
}

import { present } from '#packages/contracts'
import type { DiffHunk, FileDiff } from '#packages/diffs'
import { kept } from '#packages/helpers'
import type { SessionItem } from '../types.ts'

/** The changed lines of a diff, and the characters of an output, that a screen first shows. */
const FIRST = 12
const OUT = 600

/** The item as a screen first shows it: a step’s diffs and output are shortened. */
export function shownItem(item: SessionItem): SessionItem {
  if (item.kind !== 'step') return item
  const diff = item.diff?.map((one) => cutDiff(one))
  const output = item.output && kept(item.output, OUT)
  const isWhole = output === item.output && !diff?.some((one, at) => one !== item.diff?.[at])
  return isWhole ? item : present({ ...item, diff, output, cut: true })
}

/** Up to so many changed lines; `cut` counts all lines that are left out. */
export function cutDiff(diff: FileDiff, most = FIRST): FileDiff {
  if (diff.large) return diff
  const hunks: DiffHunk[] = []
  let left = most
  for (const [at, hunk] of diff.hunks.entries()) {
    const changes = hunk.lines.flatMap((line, place) => (/^[+-]/.test(line) ? place : []))
    if (changes.length <= left) {
      hunks.push(hunk)
      left -= changes.length
      continue
    }
    const lines = left > 0 ? hunk.lines.slice(0, (changes[left - 1] ?? 0) + 1) : []
    if (lines.length > 0) hunks.push({ ...hunk, lines })
    const all = diff.hunks.slice(at).reduce((sum, one) => sum + one.lines.length, 0)
    return { ...diff, hunks, cut: all - lines.length }
  }
  return diff
}

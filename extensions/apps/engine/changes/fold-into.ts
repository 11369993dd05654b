import type { Milestone } from '../types/making.ts'
import { wordsOf } from './words-of.ts'

/** Adds a turn’s new milestones so that it shows one line for each thing. */
export function foldInto(kept: Milestone[], changes: Milestone[], n: number): Milestone[] {
  const lines = [...kept]
  for (const change of changes) {
    const at = change.did === 'failed' ? -1 : lines.findIndex((line) => isSame(line, change, n))
    const line = lines[at]
    if (!line) lines.push(change)
    else lines.splice(at, 1, ...bothOf(line, change))
  }
  return lines
}

function isSame(line: Milestone, { kind, name }: Milestone, n: number) {
  return line.n === n && line.did !== 'failed' && line.kind === kind && line.name === name
}

/** What two changes of one thing come to: nothing when it was made and taken out again. */
function bothOf(line: Milestone, change: Milestone): Milestone[] {
  const fresh = line.did === 'made'
  if (fresh && change.did === 'out') return []
  const did = change.did === 'out' ? 'out' : fresh ? 'made' : 'changed'
  const words = did === line.did ? line.words : wordsOf(did, line)
  return [{ ...line, did, words, at: change.at }]
}

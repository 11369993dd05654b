import { changeHash, type GroupChange } from './group.ts'
import { misshapenChange } from './group-rules.ts'

/** What to do about the changes that someone sent; `from` is the number of a change. */
export type Merge =
  | { kind: 'same' | 'bad' }
  /** Ask the sender for their changes from there on. */
  | { kind: 'need'; from: number }
  /** Send them ours from there on. */
  | { kind: 'keep'; from: number }
  /** Verify the record from there on, then keep it. `dropped` are our changes that it lost. */
  | { kind: 'take'; record: GroupChange[]; from: number; dropped: GroupChange[] }

/**
 * Brings the whole record held here together with a run of somebody else’s changes, which may
 * start anywhere. Where the two went different ways, both sides come to the same one.
 */
export function mergeRecords(mine: readonly GroupChange[], theirs: readonly unknown[]): Merge {
  if (theirs.length === 0) return { kind: 'same' }
  if (!isRun(theirs)) return { kind: 'bad' }
  const [first] = theirs as [GroupChange]
  const before = first.seq - 1
  if (before > mine.length) return { kind: 'need', from: mine.length + 1 }

  const [begun] = mine
  if (before === 0 && begun && !isSameChange(begun, first)) return { kind: 'bad' }
  const followed = mine[before - 1]
  if (followed && first.prev !== changeHash(followed)) return { kind: 'need', from: before }

  let fork = before
  for (const change of theirs) {
    const ownChange = mine[fork]
    if (!ownChange || !isSameChange(ownChange, change)) break
    fork++
  }
  const ours = mine[fork]
  const other = theirs[fork - before]
  const from = fork + 1
  if (!other) return ours ? { kind: 'keep', from } : { kind: 'same' }
  if (ours && !forkWins(other, ours)) return { kind: 'keep', from }
  const record = [...mine.slice(0, fork), ...theirs.slice(fork - before)]
  return { kind: 'take', record, from, dropped: mine.slice(fork) }
}

/** Whether they are changes, each following the one before it. */
function isRun(changes: readonly unknown[]): changes is GroupChange[] {
  let before: GroupChange | undefined
  for (const change of changes) {
    if (misshapenChange(change)) return false
    const { seq, prev } = change as GroupChange
    if (before && (seq !== before.seq + 1 || prev !== changeHash(before))) return false
    before = change as GroupChange
  }
  return true
}

function isSameChange(a: GroupChange, b: GroupChange): boolean {
  return changeHash(a) === changeHash(b)
}

/**
 * Whether a change beats another at the same place: who goes is gone, and of two others the
 * lower hash wins. What follows them doesn’t count.
 */
export function forkWins(a: GroupChange, b: GroupChange): boolean {
  const [goes, stays] = [goesFirst(a), goesFirst(b)]
  return goes === stays ? changeHash(a) < changeHash(b) : goes
}

function goesFirst({ kind }: GroupChange): boolean {
  return kind === 'remove' || kind === 'leave'
}

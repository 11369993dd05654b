import type { TalkEntry } from '../types/chats.ts'

/** Adds an entry to those that wait, into an earlier one where both say the same. */
export function fold(pending: TalkEntry[], entry: TalkEntry) {
  const { kind, from, to } = entry
  if (kind === 'on' || kind === 'off') {
    const before = pending.findIndex(
      (other) => (other.kind === 'on' || other.kind === 'off') && other.from === from,
    )
    if (before >= 0) pending.splice(before, 1)
  }
  const same = pending.find((other) => other.kind === kind && saysTheSame(other, entry))
  if (!same) pending.push({ ...entry, to: [...to] })
  else if (kind === 'events') same.to = [...new Set([...same.to, ...to])]
  else same.n = (same.n ?? 1) + (entry.n ?? 1)
}

function saysTheSame(a: TalkEntry, b: TalkEntry): boolean {
  switch (b.kind) {
    case 'request':
      return a.from === b.from
    case 'response':
      return a.to[0] === b.to[0]
    case 'events':
      return true
    case 'message':
    case 'receipt':
      return Boolean(a.who && b.who) && a.from === b.from && a.to[0] === b.to[0]
    default:
      return false
  }
}

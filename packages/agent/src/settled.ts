import { keptOf, liveOf, type SessionEntry, steerWaits } from '#packages/sessions'
import { inOrderRead, messagesOf, unanswered, withPictures } from './assemble.ts'
import { weightOf } from './cuts.ts'
import { inChat } from './in-chat.ts'
import type { Settled } from './types.ts'

const NOTHING: Settled = {
  from: 0,
  to: 0,
  read: [],
  latest: -1,
  entries: [],
  messages: [],
  weight: 0,
  ids: new Set(),
  pictures: false,
}

/**
 * Every round sends its whole chat, yet what stands before the turn that the person’s last words
 * began is the same each time. That part is kept with its messages, and when a turn begins, the
 * one before it is added. It is made anew when an entry that it was read from was rewritten or
 * removed, and after a fold.
 */
export function settledParts() {
  /** By a session’s first entry, and so for as long as the sessions keep its entries. */
  const parts = new WeakMap<SessionEntry, Settled>()

  /** The settled part of a session’s entries; empty while the later ones still change it. */
  return (entries: readonly SessionEntry[]): Settled => {
    const at = entries.findLastIndex(beginsTurn)
    const [first] = entries
    if (!first || at <= 0) return NOTHING

    const before = parts.get(first) ?? NOTHING
    const { from, to, read } = before
    const stands = to <= at && read.every((entry, place) => entry === entries[from + place])
    let settled = stands ? before : NOTHING
    const more = entries.slice(settled.to, at)
    if (!isApart(more, settled)) settled = withMore(NOTHING, entries.slice(0, at))
    else if (more.length > 0) settled = withMore(settled, more)
    parts.set(first, settled)

    const later = entries.slice(at)
    // When the person’s last words are lost with a failed turn, those before show their pictures.
    const isLast = isApart(later, settled) && keptOf(later)[0] === later[0]
    return isLast && !settled.pictures ? settled : NOTHING
  }
}

function withMore(before: Settled, more: readonly SessionEntry[]): Settled {
  const live = liveOf(more)
  const summary = live.summary ? inChat(live.summary) : before.summary
  const through = live.summary?.through
  const folded = through ? more.findLastIndex(({ id }) => id === through) + 1 : 0
  const entries = live.entries.map(inChat)
  const { messages, ids } = messagesOf(withPictures(entries), before.ids)
  const all = before.entries.concat(entries)
  const unseen = unanswered(inOrderRead(before.pictures ? all : entries))
  return {
    from: before.from + folded,
    to: before.to + more.length,
    read: before.read.concat(more.slice(folded)),
    latest: more.reduce((latest, { exchange }) => Math.max(latest, exchange), before.latest),
    ...(summary ? { summary } : {}),
    entries: all,
    messages: before.messages.concat(messages),
    weight: before.weight + weightOf(messages),
    ids: withIds(before, ids),
    pictures: [...unseen].some((entry) => 'images' in entry),
  }
}

/**
 * The same set for all parts that grow from one another. Whoever still holds an earlier one gives
 * its calls other ids than need be, and each result the id of its call.
 */
function withIds(before: Settled, more: ReadonlySet<string>) {
  const all = before === NOTHING ? new Set<string>() : (before.ids as Set<string>)
  for (const id of more) all.add(id)
  return all
}

function beginsTurn(entry: SessionEntry, at: number, entries: readonly SessionEntry[]) {
  const begins = entry.exchange !== entries[at - 1]?.exchange
  return begins && entry.kind === 'user' && !steerWaits(entry.steer)
}

/** A summary stands for what came before it, and a failure changes all of its exchange. */
function isApart(later: readonly SessionEntry[], { latest }: Settled) {
  return later.every(({ kind, exchange }) => kind !== 'summary' && exchange > latest)
}

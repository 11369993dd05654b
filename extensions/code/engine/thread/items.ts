import { perEngine } from '#packages/engine'
import { isActive } from '../sessions/rows.ts'
import { entriesOf } from '../sessions/thread.ts'
import type { CodeSession, SessionItem, ThreadEntry } from '../types.ts'
import { drawing } from './drawing.ts'

interface Drawn {
  item: SessionItem
  entry: ThreadEntry
  /** The entry’s place in the thread. */
  at: number
}

/** The beginning of a thread, up to the first item that may still change. */
interface Settled {
  /** How many entries it has, and the id of the last. */
  entries: number
  last?: string
  items: SessionItem[]
  /** The ids of the person’s words in it. */
  words: Set<string>
}

/**
 * By a thread’s list of entries, which only grows: a screen reads a session again and again while
 * it works, and a thread may have many thousand entries.
 */
const settledThreads = perEngine(() => new WeakMap<readonly ThreadEntry[], Settled>())

/** A session’s thread as its screen draws it. */
export function itemsOf(session: CodeSession, entries = entriesOf(session.id)): SessionItem[] {
  const settled = settledOf(session, entries)
  const rest = drawnAfter(settled, session, entries)
  const open = rest.findIndex(({ item }) => mayChange(item))
  for (const { item, entry } of rest.splice(0, open < 0 ? rest.length : open)) {
    settled.items.push(item)
    if (item.kind === 'me') settled.words.add(entry.id)
  }
  settled.entries = rest[0]?.at ?? entries.length
  settled.last = entries[settled.entries - 1]?.id
  settledThreads().set(entries, settled)

  if (!isActive(session)) rest.forEach(endUse)
  return [...settled.items, ...rest.map(({ item }) => item)]
}

/** Anew when entries were removed, or when words in it were left unread after all. */
function settledOf({ unread }: CodeSession, entries: readonly ThreadEntry[]): Settled {
  const settled = settledThreads().get(entries)
  const isSame = settled && settled.last === entries[settled.entries - 1]?.id
  const holds = isSame && !unread?.some((id) => settled.words.has(id))
  return holds ? settled : { entries: 0, items: [], words: new Set() }
}

function drawnAfter(
  settled: Settled,
  session: CodeSession,
  entries: readonly ThreadEntry[],
): Drawn[] {
  const { itemOf } = drawing(session)
  const drawn: Drawn[] = []
  let turn = 0
  for (let at = settled.entries; at < entries.length; at++) {
    const entry = entries[at] as ThreadEntry
    const item = itemOf(entry)
    if (item) drawn.push({ item, entry, at })
    turn = Math.max(turn, entry.exchange)
  }
  drawn.filter(({ entry }) => entry.exchange < turn).forEach(endUse)
  return drawn
}

/** A tool use that never got a result counts as done once its turn is over. */
function endUse({ item }: Drawn) {
  if (item.kind === 'step' && item.state === 'doing') item.state = 'done'
}

/** Whether it may still read otherwise than it does now. */
export function mayChange(item: SessionItem): boolean {
  switch (item.kind) {
    case 'step':
      return item.state === 'doing' || item.state === 'waiting'
    case 'ask':
      return item.ask.state === 'waiting'
    case 'me':
      return item.unread === true
    default:
      return false
  }
}

import type { LiveView, SessionEntry, SpaceInForce, SteerMark } from './types.ts'

/** What the model sees of a session, from all its entries; `spaces` are those about spaces. */
export function liveOf(
  entries: readonly SessionEntry[],
  spaces: readonly SessionEntry[] = entries,
): LiveView {
  const at = entries.findLastIndex((entry) => entry.kind === 'summary')
  const summary = entries[at]
  const unlocked = inForce(spaces)
  if (summary?.kind !== 'summary') return { entries: seenOf(entries), unlocked }
  const through = summary.through
    ? entries.findLastIndex((entry) => entry.id === summary.through)
    : -1
  const after = entries.slice((through < 0 ? at : through) + 1)
  return { summary, entries: seenOf(after.filter((entry) => entry.kind !== 'summary')), unlocked }
}

/**
 * What tools showed in a failed exchange isn’t shown again: a service that refuses a picture would
 * refuse every later turn with it.
 */
function seenOf(entries: readonly SessionEntry[]): SessionEntry[] {
  const failed = exchangesWith(entries, 'failed')
  return keptOf(entries).map((entry) => {
    if (entry.kind !== 'result' || !entry.images || !failed.has(entry.exchange)) return entry
    const { images: _, ...rest } = entry
    return rest
  })
}

/**
 * The entries without those of failed exchanges. What a tool did is done, and nobody repeats what
 * they said while the turn worked, so an exchange with either keeps all but its notes and its
 * failure; of any other, only the spaces that it unlocked or locked stay.
 */
export function keptOf<Entry extends Pick<SessionEntry, 'kind' | 'exchange'>>(
  entries: readonly Entry[],
): Entry[] {
  const failed = exchangesWith(entries, 'failed')
  if (failed.size === 0) return [...entries]
  const steered = entries.filter((entry) => entry.kind === 'user' && 'steer' in entry)
  const wholeExchanges = exchangesWith(entries, 'call').union(exchangesWith(steered, 'user'))
  return entries.filter(({ kind, exchange }) => {
    if (!failed.has(exchange) || kind === 'unlock' || kind === 'lock') return true
    return wholeExchanges.has(exchange) && kind !== 'note' && kind !== 'failed'
  })
}

function exchangesWith(
  entries: readonly Pick<SessionEntry, 'kind' | 'exchange'>[],
  kind: SessionEntry['kind'],
) {
  return new Set(entries.filter((entry) => entry.kind === kind).map((entry) => entry.exchange))
}

/** The spaces in force, in the order in which they came into it. */
export function inForce(entries: readonly SessionEntry[]): SpaceInForce[] {
  const spaces = new Map<string, SpaceInForce>()
  for (const entry of entries) {
    if (entry.kind === 'lock') spaces.delete(entry.space)
    if (entry.kind !== 'unlock' || !entry.space) continue
    const { space, text, at, by = 'name', lines, built } = entry
    const before = spaces.get(space)
    // A refresh never unlocks, and a second unlock changes nothing.
    if (Boolean(entry.refreshed) !== Boolean(before)) continue
    spaces.set(space, {
      ...(before ?? { space, by, at }),
      name: text ?? before?.name ?? space,
      lines: lines ?? before?.lines ?? [],
      ...(built === undefined ? {} : { built }),
    })
  }
  return [...spaces.values()]
}

/** Words said while a turn ran, which nothing has read yet. */
export function steerWaits(steer: SteerMark | undefined) {
  return steer !== undefined && steer.step === undefined && !steer.next
}

import type { MessageRecord } from './message.ts'

/** Everyone who reacted to a message with the same emoji. */
export interface ReactionGroup {
  emoji: string
  count: number
  /** Whether the person is among them. */
  mine: boolean
  /** Their handles, the earliest first. */
  who: string[]
}

type Reaction = MessageRecord & { react: NonNullable<MessageRecord['react']> }

/**
 * By the id of the message reacted to, the most frequent first. A person has one reaction on a
 * message: the newest, from whichever device.
 */
export function reactionsOf(
  records: readonly MessageRecord[],
  me: string,
): Map<string, ReactionGroup[]> {
  const groups = new Map<string, ReactionGroup[]>()
  for (const [id, byPerson] of newestReactions(records)) {
    const standing = [...byPerson.values()].filter(({ react }) => react.emoji !== '')
    if (standing.length > 0) groups.set(id, grouped(standing, me))
  }
  return groups
}

/** The emoji that a press on one sends: none when it takes one’s own back. */
export function reactionAfter(
  records: readonly MessageRecord[],
  me: string,
  id: string,
  emoji: string,
): string {
  const mine = newestReactions(records).get(id)?.get(me)
  return mine?.react.emoji === emoji ? '' : emoji
}

/** By the message’s id, then by handle. */
function newestReactions(records: readonly MessageRecord[]) {
  const newest = new Map<string, Map<string, Reaction>>()
  for (const record of records) {
    if (!isReactionRecord(record)) continue
    const byPerson = newest.get(record.react.id) ?? new Map<string, Reaction>()
    newest.set(record.react.id, byPerson)
    const before = byPerson.get(record.from)
    if (!before || isNewer(record, before)) byPerson.set(record.from, record)
  }
  return newest
}

function isReactionRecord(record: MessageRecord): record is Reaction {
  return record.react !== undefined
}

function isNewer(a: Reaction, b: Reaction): boolean {
  return a.at === b.at ? a.id > b.id : a.at > b.at
}

function grouped(reactions: readonly Reaction[], me: string): ReactionGroup[] {
  const byEmoji = Map.groupBy(reactions, ({ react }) => react.emoji)
  return [...byEmoji]
    .map(([emoji, people]) => ({ emoji, people: people.toSorted((a, b) => a.at - b.at) }))
    .sort((a, b) => b.people.length - a.people.length || firstOf(a.people) - firstOf(b.people))
    .map(({ emoji, people }) => {
      const who = people.map(({ from }) => from)
      return { emoji, count: who.length, mine: who.includes(me), who }
    })
}

function firstOf([first]: readonly Reaction[]): number {
  return first?.at ?? 0
}

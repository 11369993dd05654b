import type { KeptMessage } from '../../types/chats.ts'

/** When a message was written: not after it came here, whatever its writer’s clock said. */
export function writtenAt({ rec, got }: KeptMessage): number {
  return Math.min(rec.at, got)
}

/** By when they were written; a reply stands after what it quotes, whatever the clocks said. */
export function inOrder(messages: readonly KeptMessage[]): KeptMessage[] {
  const byTime = messages.toSorted((a, b) => writtenAt(a) - writtenAt(b))
  const ahead = new Set(byTime.map(({ rec }) => rec.id))
  /** By the id of what they quote: replies that it hasn’t come for yet. */
  const waiting = new Map<string, KeptMessage[]>()
  const ordered: KeptMessage[] = []

  for (const message of byTime) {
    const quoted = message.rec.reply?.id
    if (quoted !== undefined && quoted !== message.rec.id && ahead.has(quoted)) {
      const others = waiting.get(quoted)
      if (others) others.push(message)
      else waiting.set(quoted, [message])
      continue
    }
    const next = [message]
    for (let one = next.pop(); one; one = next.pop()) {
      ordered.push(one)
      ahead.delete(one.rec.id)
      // The last of them is taken first: each reply stands right after what it quotes.
      next.push(...(waiting.get(one.rec.id) ?? []))
      waiting.delete(one.rec.id)
    }
  }
  // Only replies that quote each other in a ring are left, which no clock explains.
  return [...ordered, ...[...waiting.values()].flat()]
}

/** How far from the end new messages are looked for a place at first. */
const NEAR = 500

/** The same for messages that are in order and some new ones, which mostly belong near the end. */
export function inOrderWith(
  messages: readonly KeptMessage[],
  added: readonly KeptMessage[],
): KeptMessage[] {
  const start = Math.max(messages.length - NEAR, 0)
  const late = [...messages.slice(start), ...added]
  const earliest = late.reduce((at, one) => Math.min(at, writtenAt(one)), Number.POSITIVE_INFINITY)
  const ids = new Set(added.map(({ rec }) => rec.id))
  const before = messages.slice(0, start)
  const isApart = before.every((message) => {
    const { reply } = message.rec
    return writtenAt(message) <= earliest && !(reply && ids.has(reply.id))
  })
  return isApart ? [...before, ...inOrder(late)] : inOrder([...messages, ...added])
}

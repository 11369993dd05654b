import type { Message, Update } from './types.ts'

/** What Telegram hands over at once, the oldest first. */
export const MOST_UPDATES = 100

const DAY_MS = 86_400_000

/** What Telegram was told to forget, by its id. */
export type LetGo = Map<number, Update>

/**
 * The messages that came after `since`, in milliseconds. Telegram gives no more than the oldest
 * hundred, until it is told from which on to answer; the ones before it then forgets. Those until
 * `since` are safe with whoever asks, and stay in `letGo` for others.
 */
export async function messagesSince(
  since: number,
  letGo: LetGo,
  ask: (offset?: number) => Promise<Update[]>,
): Promise<Message[]> {
  const isFresh = (update: Update) => messagesIn([update]).some(({ date }) => date * 1000 > since)
  let updates = await ask()
  while (updates.length >= MOST_UPDATES) {
    const first = updates.findIndex(isFresh)
    if (first === 0) break
    const read = first < 0 ? updates : updates.slice(0, first)
    // Noted before it is asked: the answer may get lost when Telegram has forgotten them already.
    for (const update of read) letGo.set(update.update_id, update)
    updates = await ask(updates[first]?.update_id ?? lastId(updates) + 1)
  }

  const fresh = messagesIn(updates.filter(isFresh))
  const last = fresh.at(-1)?.date ?? 0
  // More may have come in the last second, and the next look begins after it.
  const whole = fresh.filter(({ date }) => date < last)
  return updates.length >= MOST_UPDATES && whole.length ? whole : fresh
}

/** Those that Telegram would have forgotten by itself go here too. */
export function dropOld(letGo: LetGo, now: number) {
  for (const [id, update] of letGo) {
    const isYoung = messagesIn([update]).some(({ date }) => date * 1000 > now - DAY_MS)
    if (!isYoung) letGo.delete(id)
  }
}

export function messagesIn(updates: Iterable<Update>): Message[] {
  return [...updates].flatMap(({ message, channel_post }) => message ?? channel_post ?? [])
}

function lastId(updates: Update[]): number {
  return updates.at(-1)?.update_id ?? 0
}

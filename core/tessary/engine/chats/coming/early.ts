import { setTimeout as pause } from 'node:timers/promises'
import { isGroupId } from '#packages/contracts'
import type { MessageRecord } from '#packages/contracts/tessary-crypto.ts'
import { personOf } from '../../device/records.ts'
import { pinnedOf } from '../../friends/records.ts'
import { groupsAreTaken } from '../../groups/queue.ts'
import { headOfGroup, heldGroup } from '../../groups/records.ts'
import { perState } from '../../per-state.ts'
import type { FeatureState } from '../../types/feature-state.ts'

/*
 * Whoever is added to a group is greeted at once, a new friend’s first words are faster than the
 * news of them between one’s own computers, and a device that was off gets the words of weeks
 * together with the changes that they follow. So a message waits a little for what it rests on, and
 * its files with it: their writer sends them again only once one of both was off.
 */

const PATIENCE_MS = 5_000
const LOOK_MS = 50

const waits = perState(() => ({
  /** By a friend’s handle, or "<group> <change>": many messages may wait for one. */
  grounds: new Map<string, Promise<void>>(),
  messages: new Map<string, Promise<void>>(),
}))

/** Waits for the friend, or the change of the group; `ask` is to ask for it, once for all. */
export function groundComes(n: FeatureState, record: MessageRecord, ask: () => void) {
  const { grounds, messages } = waits(n)
  const { id, from, to, group } = record
  const friend = from === personOf(n)?.handle ? to : from
  const seq = group?.seq ?? 0
  const ground = isGroupId(to) ? `${to} ${seq}` : friend
  let comes = grounds.get(ground)
  if (!comes) {
    const isHere = () =>
      isGroupId(to) ? holdsChange(n, to, seq) : pinnedOf(n).some(({ handle }) => handle === friend)
    comes = untilHere(n, isHere).finally(() => grounds.delete(ground))
    grounds.set(ground, comes)
    ask()
  }
  const over = comes.finally(() => messages.delete(id))
  messages.set(id, over)
  return over
}

/** What a part of a message’s file has to wait for, too. */
export function messageWaits(n: FeatureState, id: string): Promise<void> | undefined {
  return waits(n).messages.get(id)
}

function holdsChange(n: FeatureState, id: string, seq: number): boolean {
  const group = heldGroup(n, id)
  return group !== undefined && (headOfGroup(group)?.seq ?? 0) >= seq
}

async function untilHere(n: FeatureState, isHere: () => boolean) {
  for (let waited = 0; waited < PATIENCE_MS; waited += LOOK_MS) {
    await groupsAreTaken(n)
    if (isHere()) return
    await pause(LOOK_MS, undefined, { signal: n.closed, ref: false })
  }
}

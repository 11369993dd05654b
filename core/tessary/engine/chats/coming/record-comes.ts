import { setTimeout as pause } from 'node:timers/promises'
import type { MessageRecord } from '#packages/contracts/tessary-crypto.ts'
import { groupsAreTaken } from '../../groups/queue.ts'
import { headOfGroup, heldGroup } from '../../groups/records.ts'
import { perState } from '../../per-state.ts'
import type { FeatureState } from '../../types/feature-state.ts'

/*
 * Whoever adds somebody to a group greets them at once, and a device that was off gets all words
 * together with the changes that they follow. So a message waits a little for its group’s record,
 * and its files with it: their writer sends them again only once one of both was off.
 */

const PATIENCE_MS = 5_000
const LOOK_MS = 50

const waits = perState(() => ({
  /** By "<group> <change>", which many messages may wait for. */
  changes: new Map<string, Promise<void>>(),
  messages: new Map<string, Promise<void>>(),
}))

/** Waits for the change that a message names; `ask` is to ask for it, once for all that wait. */
export function recordComes(n: FeatureState, { id, to, group }: MessageRecord, ask: () => void) {
  const { changes, messages } = waits(n)
  const seq = group?.seq ?? 0
  const change = `${to} ${seq}`
  let comes = changes.get(change)
  if (!comes) {
    comes = changeComes(n, to, seq).finally(() => changes.delete(change))
    changes.set(change, comes)
    ask()
  }
  const forgotten = comes.finally(() => messages.delete(id))
  messages.set(id, forgotten)
  return forgotten
}

/** What a part of a message’s file has to wait for, too. */
export function messageWaits(n: FeatureState, id: string): Promise<void> | undefined {
  return waits(n).messages.get(id)
}

async function changeComes(n: FeatureState, group: string, seq: number) {
  for (let waited = 0; waited < PATIENCE_MS; waited += LOOK_MS) {
    await groupsAreTaken(n)
    const held = heldGroup(n, group)
    if (held && (headOfGroup(held)?.seq ?? 0) >= seq) return
    await pause(LOOK_MS, undefined, { signal: n.closed, ref: false })
  }
}

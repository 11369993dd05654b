import { perState } from '../../per-state.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import { owedTo } from '../kept/kept-chats.ts'

/** How many of the link’s own waits the first and the longest pause come to. */
const FIRST = 30
const MOST = 10

interface Unanswered {
  /** The messages that went whole. */
  ids: Set<string>
  pauseMs: number
}

/** By device. */
const unanswered = perState(() => new Map<string, Unanswered>())

/**
 * To be called once a copy has gone whole to a device. The relay may have swallowed it: then it goes
 * again, after pauses that grow, for as long as the device is there and says nothing of it.
 */
export function wentWhole(
  n: FeatureState,
  device: string,
  id: string,
  send: (ids: readonly string[]) => void,
) {
  const before = unanswered(n).get(device)
  if (before) return void before.ids.add(id)
  begin(n, device, { ids: new Set([id]), pauseMs: n.sw.backoff.first * FIRST }, send)
}

function begin(
  n: FeatureState,
  device: string,
  copies: Unanswered,
  send: (ids: readonly string[]) => void,
) {
  unanswered(n).set(device, copies)
  n.e.after(copies.pauseMs, 'tessary: sending copies again', () => {
    unanswered(n).delete(device)
    const late = owedTo(n, device).filter((id) => copies.ids.has(id))
    // Once it is heard again, it gets all that it is owed anyway.
    if (late.length === 0 || !n.link?.isOpen() || n.off.has(device)) return
    const pauseMs = Math.min(copies.pauseMs * 2, n.sw.backoff.most * MOST)
    begin(n, device, { ids: new Set(), pauseMs }, send)
    send(late)
  })
}

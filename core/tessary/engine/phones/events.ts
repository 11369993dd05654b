import { type EngineEvent, isTalkEvent, isThreadEvent } from '#packages/contracts'
import { phonesOf } from '../device/records.ts'
import { log } from '../device/told.ts'
import { atPace } from '../frames/at-pace.ts'
import { send } from '../frames/send.ts'
import { threadsTouched } from '../threads/touched.ts'
import type { FeatureState } from '../types/feature-state.ts'

/**
 * Tells the phones that are on what changes here, once a second at most; gives what undoes it. One
 * that comes on later reads everything afresh, so nothing is kept for it.
 */
export function hookEvents(n: FeatureState): () => void {
  /** By their JSON text, so that equal ones go once. */
  let pending = new Map<string, EngineEvent>()

  const sending = atPace(n, 'telling phones what changed', () => {
    const events = [...pending.values()]
    pending = new Map()
    const on = phonesOf(n).filter(({ id }) => n.presence.get(id)?.on)
    const batch = { at: n.sw.now(), events }
    const got = on.filter((phone) => send(n, phone, 'event', batch) !== undefined)
    if (got.length > 0 && events.some(isThreadEvent)) {
      n.on.tell({ kind: 'events', from: 'mac', to: got.map(({ id }) => id) })
    }
  })

  const unsubscribe = n.e.events.subscribe((batch) => {
    if (!n.link?.isOpen()) return
    const events = batch.events.filter((event) => !isTalkEvent(event))
    if (events.length === 0) return
    for (const event of [...events, ...threadEvents(n, events)]) {
      const text = JSON.stringify(event)
      if (!pending.has(text)) pending.set(text, event)
    }
    sending.soon()
  })

  return () => {
    unsubscribe()
    sending.stop()
  }
}

/** Phones hear of a change even where its thread can’t be found. */
function threadEvents(n: FeatureState, events: readonly EngineEvent[]): EngineEvent[] {
  try {
    const threads = threadsTouched(n, events)
    return threads.map((id) => ({ kind: 'app', app: 'tessary', what: 'thread', id }))
  } catch (error) {
    log(n, 'the threads that changed couldn’t be found', error)
    return []
  }
}

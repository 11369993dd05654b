import { type EngineEvent, isTalkEvent, isThreadEvent } from '#packages/contracts'
import { phonesOf } from '../device/records.ts'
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
    const changes = pending
    pending = new Map()
    const on = phonesOf(n).filter(({ id }) => n.presence.get(id)?.on)
    if (on.length === 0) return
    for (const id of threadsTouched(n, [...changes.values()])) {
      add(changes, { kind: 'app', app: 'tessary', what: 'thread', id })
    }
    const events = [...changes.values()]
    const batch = { at: n.sw.now(), events }
    const got = on.filter((phone) => send(n, phone, 'event', batch) !== undefined)
    if (got.length > 0 && events.some(isThreadEvent)) {
      n.on.tell({ kind: 'events', from: 'mac', to: got.map(({ id }) => id) })
    }
  })

  const unsubscribe = n.e.events.subscribe((batch) => {
    if (!n.link?.isOpen()) return
    const changes = batch.events.filter((event) => !isTalkEvent(event))
    if (changes.length === 0) return
    for (const event of changes) add(pending, event)
    sending.soon()
  })

  return () => {
    unsubscribe()
    sending.stop()
  }
}

function add(events: Map<string, EngineEvent>, event: EngineEvent) {
  events.set(JSON.stringify(event), event)
}

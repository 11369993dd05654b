import { background } from '../background.ts'
import type { FeatureState } from '../types/feature-state.ts'
import { ringPhones } from './ring-phones.ts'

/** Rings the phones for new asks, and for whoever else in the engine has something to say. */
export function hookRing(n: FeatureState): () => void {
  const doorbell = (line: string) => ringPhones(n, line)
  n.e.hooks.doorbell = doorbell

  const rung = new Set<string>()
  const unsubscribe = n.e.events.subscribe(({ events }) => {
    for (const event of events) {
      if (event.kind !== 'ask' || rung.has(event.id)) continue
      const ask = n.e.asks.get(event.id)
      if (ask?.state !== 'waiting') continue
      rung.add(ask.id)
      void background(n, 'ringing for an ask', () => ringPhones(n, ask.title, { ask: ask.id }))
    }
  })

  return () => {
    unsubscribe()
    if (n.e.hooks.doorbell === doorbell) delete n.e.hooks.doorbell
  }
}

import { type Query, QueryClient } from '@tanstack/react-query'
import type { EngineEvent } from '#packages/contracts'

declare module '@tanstack/react-query' {
  interface Register {
    queryMeta: { hears?: (event: EngineEvent) => boolean }
  }
}

/**
 * The views that were read. Events keep true what is on screen; what has left it is read again when
 * it comes back.
 */
export function keptViews() {
  const client = new QueryClient({
    defaultOptions: {
      queries: {
        staleTime: Number.POSITIVE_INFINITY,
        retry: false,
        // The engine is on this computer: it answers without the internet.
        networkMode: 'always',
        refetchOnWindowFocus: false,
      },
    },
  })
  const views = client.getQueryCache()
  /** Those that changed while they were being read. */
  const changed = new Set<Query>()

  views.subscribe(({ type, query }) => {
    if (type === 'observerRemoved' && !query.isActive()) {
      query.invalidate()
      // What is being read as it leaves hears of no change from here on.
      if (query.state.fetchStatus !== 'idle') changed.add(query)
    }
    if (type === 'updated' && query.state.fetchStatus === 'idle' && changed.delete(query)) {
      queueMicrotask(() => readAnew(query))
    }
  })

  /** One reading at a time: a long one would never end if each event began it again. */
  function readAnew(query: Query) {
    if (!query.isActive()) return query.invalidate()
    if (query.state.fetchStatus === 'idle') query.fetch().catch(() => {})
    else changed.add(query)
  }

  return {
    client,
    /** Reads anew what these events changed; without any, everything. */
    hear(events?: EngineEvent[]) {
      for (const query of views.getAll()) {
        const hears = query.observers.map(({ options }) => options.meta?.hears)
        if (!events || hears.some((takes) => takes && events.some(takes))) readAnew(query)
      }
    },
  }
}

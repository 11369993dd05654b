// The bundler puts the build of React’s static renderer that is asked for in the place of this name.
import React from 'react'
import { renderToStaticMarkup } from 'static-renderer'

/** What the screen that is being drawn waits for. */
const pending = new Set()

function awaited(thing) {
  const settled = thing?.status === 'fulfilled' || thing?.status === 'rejected'
  if (typeof thing?.then === 'function' && !settled) pending.add(thing)
  return thing
}

globalThis.__R = {
  React: {
    ...React,
    use: (thing) => React.use(awaited(thing)),
    lazy: (load) => React.lazy(() => awaited(load())),
    useSyncExternalStore: (subscribe, get, getServer = get) =>
      React.useSyncExternalStore(subscribe, get, getServer),
  },
  renderToStaticMarkup,
  pending,
}

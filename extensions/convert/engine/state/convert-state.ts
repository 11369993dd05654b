import { present } from '#packages/contracts'
import { perEngine } from '#packages/engine'
import { storage } from '../../storage/index.ts'
import type { ConvertState } from '../types/state.ts'

/**
 * What Convert has of the engine in hand. A module that keeps something as long as the engine lives
 * (the printer, a fetch under way) keeps it in a `perEngine` of its own.
 */
export const convertState = perEngine((e): ConvertState => {
  const { files, data } = e.store.open(storage)
  const closing = new AbortController()
  e.onClose(() => closing.abort())
  return {
    e,
    conversions: data.convert_conversions,
    folder: files.work('Convert').root,
    cache: files.cache('convert').root,
    closed: closing.signal,
  }
})

/** Tells the window what to read again: a conversion by its id, or the home. */
export function changed(what: 'conversions' | 'home', id?: string) {
  const { e, closed } = convertState()
  if (!closed.aborted) e.events.emit({ kind: 'app', app: 'convert', what, ...present({ id }) })
}

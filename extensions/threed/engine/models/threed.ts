import { perEngine } from '#packages/engine'
import { storage } from '../../storage/index.ts'
import type { ThreedState } from '../types/state.ts'
import { recordFile } from './places.ts'

/**
 * What 3D has of the engine in hand. A module that keeps something as long as the engine lives (the
 * painter, a cache) keeps it in a `perEngine` of its own.
 */
export const threed = perEngine((e): ThreedState => {
  const { files, index, filed, state } = e.store.open(storage)
  const folder = files.work('3D')
  const closing = new AbortController()
  e.onClose(() => closing.abort(new Error('The Tessary closed')))
  return {
    e,
    files: folder,
    rows: filed(index.threed_models, folder, recordFile),
    state,
    cache: files.cache('threed'),
    making: new Map(),
    closed: closing.signal,
  }
})

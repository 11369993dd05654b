import { perEngine, trashFor } from '#packages/engine'
import { storage } from '../../storage/index.ts'
import type { LabOptions, LabState } from '../types/state.ts'

/**
 * What the Lab has of the engine in hand. A module that keeps something as long as the engine lives
 * (a cache, what is running, listeners) keeps it in a `perEngine` of its own.
 */
export const lab = perEngine((e): LabState => {
  const h = e.store.open(storage)
  const closing = new AbortController()
  e.onClose(() => closing.abort())
  return {
    e,
    h,
    root: h.files.work('Lab').root,
    cache: h.files.cache('lab').root,
    get trash() {
      return this.options.trash ?? trashFor(e.store.paths.home)
    },
    options: {},
    started: e.store.now(),
    closed: closing.signal,
    log: e.log,
    now: () => e.store.now(),
  }
})

/** Puts these in place of the real things, and forgets those that were put there before. */
export function useLab(options: LabOptions = {}) {
  lab().options = options
}

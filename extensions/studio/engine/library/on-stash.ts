import { studio } from '../state/studio.ts'

/** The letters that a shelf’s name may have. */
const LONGEST_SHELF = 120

/** The fields of an item that goes onto the Stash now. */
export function onStash(shelf = '') {
  return {
    state: 'stash',
    shelf: shelf.trim().slice(0, LONGEST_SHELF) || 'Stash',
    stashedAt: studio().e.store.now(),
  } as const
}

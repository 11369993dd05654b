import { notBuilt } from '../not-built.ts'
import type { StoreListing } from '../types/store.ts'

/** What the store lists: built-in extensions, the installed ones and the person’s own. */
export function store(): StoreListing {
  return notBuilt('store')
}

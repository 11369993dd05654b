import type { Door } from '#packages/engine'

/** The Library, adding, the Trash and the Stash, duplicates. */
export function libraryRoutes(_door: Door) {}

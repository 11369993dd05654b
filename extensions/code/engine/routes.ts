import type { Door } from '#packages/engine'

/** What Code’s screens ask. */
export function routes(_door: Door) {}

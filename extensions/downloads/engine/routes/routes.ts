import type { Door } from '#packages/engine'

/** What the window asks of Downloads. For one path the first answers. */
export function routes(_door: Door) {}

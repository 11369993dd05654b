import type { Door } from '#packages/engine'

/** What the window asks of Convert. For one path the first answers. */
export function routes(_door: Door) {}

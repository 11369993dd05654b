import type { Door } from '#packages/engine'

/** An item’s frames, strips, edits and tools. */
export function toolRoutes(_door: Door) {}

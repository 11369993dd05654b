import type { Door } from '#packages/engine'

/** Media, thumbnails, loops and previews. */
export function fileRoutes(_door: Door) {}

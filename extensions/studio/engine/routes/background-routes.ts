import type { Door } from '#packages/engine'

/** The pace of the work in the background. */
export function backgroundRoutes(_door: Door) {}

import type { Door } from '#packages/engine'

/** How a clip is fitted to a model, shown before it is asked. */
export function fitRoutes(_door: Door) {}

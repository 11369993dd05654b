import type { Door } from '#packages/engine'

export function montageRoutes(_door: Door) {}

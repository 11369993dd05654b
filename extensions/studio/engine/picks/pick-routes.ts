import type { Door } from '#packages/engine'

/** Storyboards and the feed. */
export function pickRoutes(_door: Door) {}

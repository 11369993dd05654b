import type { Door } from '#packages/engine'

/** What the window’s Make screen asks. Fixed paths come before "/studio/make/:id". */
export function makeRoutes(_door: Door) {}

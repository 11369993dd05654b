import type { Area } from './types/areas.ts'

/** The areas of the app, in the order in which they start, answer routes and forget. */
export const AREAS: readonly Area[] = []

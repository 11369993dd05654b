import type { Area } from '../types/areas.ts'

/** The person’s friends: how they come, what their devices say, and how they go. */
export const friends: Area = {}

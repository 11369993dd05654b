import type { Area } from '../types/areas.ts'

/** The groups that the person is in, or was asked into. */
export const groups: Area = {}

import type { MakerState } from '../engine/types/maker.ts'

/** With nothing under way. */
export const EMPTY: MakerState = { id: '', name: '', now: '', folder: '' }

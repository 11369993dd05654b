import { perEngine } from '#packages/engine'
import type { Playground } from '../../types/play.ts'

/** The open and ended sessions, by their key, and the windows on them. Whoever needs one looks here. */
export const playground = perEngine(
  (): Playground => ({ sessions: new Map(), starting: new Map(), peers: new Map(), made: 0 }),
)

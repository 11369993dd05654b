import type { By } from '#packages/contracts'
import type { Worker } from '#packages/models'
import { notBuilt } from '../state/not-built.ts'
import type { Chosen, WhoPill } from '../types/calls.ts'

/** For which the catalogue picks and prices models. */
export const ROLE = { app: 'lab', role: 'experiments' } as const

/** Who thinks in an experiment or side chat, as it was chosen last. */
export function pillOf(key: string): WhoPill | undefined {
  return notBuilt('pillOf', key)
}

/** Settles who thinks there from now on, and writes it down. A refusal throws 400. */
export function choose(key: string, by?: By): Chosen {
  return notBuilt('choose', key, by)
}

export function workerOf(by?: By): Worker {
  return notBuilt('workerOf', by)
}

/** "Lab · Claude Code · Opus · on your plan". */
export function headerOf(words: string): string {
  return notBuilt('headerOf', words)
}

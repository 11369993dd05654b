import { notBuilt } from '../state/not-built.ts'
import type { Spent } from '../types/calls.ts'

/** What an experiment’s runs and turns took so far. */
export function spentOn(experiment: string): Spent {
  return notBuilt('spentOn', experiment)
}

/** The same for all of today’s. */
export function spentToday(now?: number): Spent {
  return notBuilt('spentToday', now)
}

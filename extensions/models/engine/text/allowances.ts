import type { Caller } from '#packages/contracts'
import { perEngine } from '#packages/engine'
import { models } from '../bound.ts'

/** What the person let a whole turn spend, in US dollars. */
export interface Allowance {
  /** No ceiling when absent. */
  most?: number
  /** With the estimates of what is under way. */
  spent: number
}

/** By the turn’s run, as long as that run is open. */
const allowances = perEngine(() => new Map<string, Allowance>())

/**
 * The turn that a call belongs to: its caller’s run. A read passing on its own has an id that is
 * never stored, so nothing could end what was allowed under it.
 */
export function turnOf({ run }: Caller): string | undefined {
  return run !== undefined && isOpen(run) ? run : undefined
}

export function allowanceOf(turn: string | undefined): Allowance | undefined {
  const all = allowances()
  for (const run of all.keys()) if (!isOpen(run)) all.delete(run)
  return turn === undefined ? undefined : all.get(turn)
}

/** Lets the turn spend this much, from now on; without one it holds for those who were given it. */
export function allow(turn: string | undefined, most?: number): Allowance {
  const allowance = { ...(most !== undefined && { most }), spent: 0 }
  if (turn !== undefined) allowances().set(turn, allowance)
  return allowance
}

function isOpen(id: string) {
  const { runs } = models().e
  const run = runs.get(id)
  return run !== undefined && !runs.isEnded(run)
}

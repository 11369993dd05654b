import { notBuilt } from '../../not-built.ts'
import type { BringAsk, BringOptions, Brought } from '../../types/bring.ts'

/** Brings data of another app into an experiment, as one run. Throws only before that run begins. */
export async function bringIn(
  experiment: string,
  ask: BringAsk,
  options: BringOptions,
): Promise<Brought> {
  return notBuilt('data from elsewhere', experiment, ask, options)
}

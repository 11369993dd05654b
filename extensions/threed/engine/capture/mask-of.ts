import { notBuilt } from '../not-built.ts'
import type { PullSpot } from '../types/model.ts'

/** The mask of the one thing at a spot of a model’s photo, as a data address. A box needs no Mac. */
export async function maskOf(id: string, spot: PullSpot, signal: AbortSignal): Promise<string> {
  return notBuilt('maskOf', id, spot, signal)
}

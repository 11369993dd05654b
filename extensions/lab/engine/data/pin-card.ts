import type { Caller } from '#packages/contracts'
import { notBuilt } from '../not-built.ts'
import type { CardInSpace } from '../types/keep.ts'

/** Has a space claim card `n` of an experiment, as this caller. */
export async function pinCard(
  experiment: string,
  n: number,
  space: string,
  caller: Caller,
): Promise<CardInSpace> {
  return notBuilt('a card in a space', experiment, n, space, caller)
}

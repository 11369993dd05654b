import { notHereYet } from '../not-here-yet.ts'
import type { CardReads } from '../types.ts'

/** What a screen reads once and hands to all its cards. */
export async function cardReads(): Promise<CardReads> {
  return notHereYet('cardReads')
}

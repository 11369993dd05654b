import { notHereYet } from '../not-here-yet.ts'
import type { OfferMenu } from '../types.ts'

/** What can be put in a space; with one, how many of each it holds. */
export function menu(_space?: string): OfferMenu {
  return notHereYet('menu')
}

import { notBuilt } from './not-built.ts'
import type { Hand } from './types.ts'

/*
 * A machine’s secrets reach its engine in a file of a folder that both sides see. The engine reads
 * it once and removes it, so it is written again before each start.
 */

/** Where the hand folder lies in a container. The image’s `TESSARY_HAND` is the file in it. */
export const HAND_MOUNT = '/run/tessary-hand'
export const HAND_FILE = 'hand.json'

/** Writes a machine’s hand, and gives the two arguments that mount it. */
export function handOver(home: string, id: string, hand: Hand): [string, string] {
  return notBuilt('handOver', home, id, hand)
}

/** Removes what was handed over: also when a start fails, since token and key stand there in clear. */
export function dropHand(home: string, id: string): void {
  notBuilt('dropHand', home, id)
}

import { isRecord } from '#packages/contracts'
import type { Reach } from '../types/bench.ts'
import { ownFile } from './own-file.ts'

/** Undefined while the person wasn’t asked, or said no. */
export function reachOf(pile: string): Reach | undefined {
  try {
    return reachFile(pile).read()?.reach
  } catch {
    // What can’t be read opens nothing.
    return undefined
  }
}

export function setReach(pile: string, reach: Reach) {
  reachFile(pile).write({ reach })
}

function reachFile(pile: string) {
  return ownFile<{ reach: Reach }>(pile, 'reach.json', (json) => {
    const reach = isRecord(json) ? json.reach : undefined
    return reach === 'documents' || reach === 'place' ? { reach } : undefined
  })
}

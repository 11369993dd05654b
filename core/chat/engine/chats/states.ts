import type { RunState } from '#packages/contracts'

/** `waiting` stands only in rows written by earlier versions. */
export type StoredState = 'working' | 'waiting' | 'done' | 'failed' | 'stopped'

/** How a turn or press leaves its chat. */
export type EndState = 'done' | 'failed' | 'stopped'

/** A turn starts from a chat at rest and ends it; what earlier versions left may go anywhere. */
export function canMove(from: StoredState, to: StoredState): boolean {
  if (from === 'waiting') return to !== 'waiting'
  if (from === 'working') return to === 'done' || to === 'failed' || to === 'stopped'
  return to === 'working'
}

/** How the run of a turn leaves its chat. */
export function endOf(run: RunState | undefined): EndState {
  if (run === 'failed') return 'failed'
  return run === 'stopped' || run === 'interrupted' ? 'stopped' : 'done'
}

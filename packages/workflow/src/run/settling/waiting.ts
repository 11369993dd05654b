import type { Guard } from '../../graph.ts'
import type { ItemPath } from '../item-path.ts'
import type { ValueScope } from '../types.ts'
import type { RunUnderWay, Settled } from '../under-way.ts'
import { holds } from '../values.ts'
import type { Need } from './plan.ts'

/** A need that gave nothing. */
export interface Lacking {
  id: string
  ended: Settled
}

export const NOT_ITS_CASE = 'its condition does not hold'

const HOW: Partial<Record<Settled, string>> = {
  failed: 'failed',
  refused: 'was refused',
  held: 'was held back in the check run',
}

/** Waits for all needs, and tells those that didn’t end well, in their order. */
export async function lackingOf(
  run: RunUnderWay,
  needs: readonly Need[],
  path: ItemPath,
): Promise<Lacking[]> {
  if (needs.length === 0) return []
  const ends = await Promise.all(needs.map(({ id, depth }) => run.settle(id, path.slice(0, depth))))
  return needs
    .map(({ id }, index) => ({ id, ended: ends[index] ?? 'skipped' }))
    .filter(({ ended }) => ended !== 'done')
}

/** Why something that lacks these can’t go on. */
export function waitedInVain([first]: readonly Lacking[]): string {
  return `it waited for ${first?.id}, which ${(first && HOW[first.ended]) ?? 'was skipped'}`
}

/** Whether a dry run holds back what lacks these, as it held back all of them. */
export function allHeld({ way }: RunUnderWay, lacking: readonly Lacking[]): boolean {
  return way === 'dry' && lacking.length > 0 && lacking.every(({ ended }) => ended === 'held')
}

export function guardsHold(guards: readonly Guard[], scope: ValueScope): boolean {
  return guards.every((guard) => holds(guard.condition, scope) === guard.holds)
}

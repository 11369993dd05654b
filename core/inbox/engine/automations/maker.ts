import type { Wake } from '#packages/contracts'
import type { Door } from '#packages/engine'
import type { Worker } from '#packages/models'
import { notHereYet } from '../not-here-yet.ts'

export function startTurn(
  _text: string,
  _options?: { id?: string; worker?: Worker; run?: string },
): Promise<{ task: string; id: string; open: string; steered?: true }> {
  return notHereYet('startTurn')
}

/** False when nobody knows its session any more. */
export function wakeMaker(_wake: Wake): boolean {
  return notHereYet('wakeMaker')
}

export function automationRoutes(_door: Door): void {
  notHereYet('automationRoutes')
}

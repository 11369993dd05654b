import type { RoleRow, Worker } from '#packages/models'
import { notHereYet } from '../not-here-yet.ts'
import type { ShownWorker } from '../types.ts'

export function workerOf(_role: RoleRow, _worker: Worker): ShownWorker {
  return notHereYet('workerOf')
}

/** What the worker costs for this work, in words. */
export function priceOf(_role: RoleRow, _worker: Worker): string {
  return notHereYet('priceOf')
}

import { perEngine } from '#packages/engine'
import { studio } from '../../state/studio.ts'
import { getRequest } from '../records/lookups.ts'
import type { MakingRequest } from '../types/records.ts'
import { underWay } from './under-way.ts'

/** Who waits for the end of which request. */
const waiters = perEngine(() => new Map<string, Set<() => void>>())

/** The request once it has ended; undefined when that took longer, or when it is gone. */
export async function settled(id: string, ms: number): Promise<MakingRequest | undefined> {
  if (isSettled(id)) return getRequest(id)
  const { promise, resolve } = Promise.withResolvers<void>()
  const waiting = waiters().get(id) ?? new Set()
  waiters().set(id, waiting.add(resolve))
  const stopTimer = studio().e.after(ms, 'studio: waiting for a result', resolve)

  await promise
  stopTimer()
  waiting.delete(resolve)
  if (waiting.size === 0) waiters().delete(id)
  return isSettled(id) ? getRequest(id) : undefined
}

/** Tells them that it has ended, with its results in their place. */
export function tellSettled(id: string) {
  for (const goOn of waiters().get(id) ?? []) goOn()
}

/** One that is done may still be putting its results in their place. */
function isSettled(id: string): boolean {
  const status = getRequest(id)?.status
  if (status === 'done' || status === 'error') return !underWay().has(id)
  return status === undefined || status === 'canceled'
}

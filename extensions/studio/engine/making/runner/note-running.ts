import { perEngine } from '#packages/engine'
import { studio } from '../../state/studio.ts'
import { getRequest } from '../records/lookups.ts'
import type { MakingRequest } from '../types/records.ts'

type Change = (request: MakingRequest) => Partial<MakingRequest>

/** By request: what its service told that the disk had no room for. The next write brings it along. */
const unwritten = perEngine(() => new Map<string, Change[]>())

/** A request as long as it runs, with what couldn’t be written yet: its charge counts that, too. */
export function runningRequest(id: string): MakingRequest | undefined {
  const request = studio().closed.aborted ? undefined : getRequest(id)
  if (request?.status !== 'running') return undefined
  const running = { ...request }
  for (const change of unwritten().get(id) ?? []) Object.assign(running, change(running))
  return running
}

/** Writes a change of a running request. Once it has ended, its charge is written already. */
export function noteRunning(id: string, change: Change) {
  const request = runningRequest(id)
  if (!request) return
  studio().requests.put({ ...request, ...change(request) })
  forgetUnwritten(id)
}

/** The same for what happened already: it is written as soon as the disk has room for it. */
export function noteForSure(id: string, change: Change) {
  try {
    noteRunning(id, change)
  } catch (error) {
    unwritten().set(id, [...(unwritten().get(id) ?? []), change])
    studio().e.log(`studio: how ${id} goes on couldn’t be written yet`, error)
  }
}

export function forgetUnwritten(id: string) {
  unwritten().delete(id)
}

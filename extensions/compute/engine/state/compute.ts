import { driversOf } from '#packages/compute-providers'
import { inTurn, present } from '#packages/contracts'
import { perEngine } from '#packages/engine'
import { storage } from '../../storage/index.ts'
import type { ComputeState } from '../types/state.ts'
import { realWorld } from '../world/real-world.ts'
import { machinesFile } from './machines-file.ts'

/** What Compute has of the engine in hand. Tests put their own `drivers` and `world` there. */
export const compute = perEngine((e): ComputeState => {
  const { files } = e.store.open(storage)
  const closing = new AbortController()
  e.onClose(() => closing.abort())
  const machines = machinesFile(files.own())
  return {
    e,
    machines,
    drivers: driversOf({ home: e.store.paths.home }),
    world: realWorld(e, machines, closing.signal),
    making: new Map(),
    found: new Map(),
    offers: new Map(),
    getting: new Map(),
    settling: new Map(),
    inMake: new Map(),
    turns: new Map(),
    ordering: inTurn(),
    joining: inTurn(),
    closed: closing.signal,
  }
})

/** Tells the window what to read again: a provider or a machine by its id, or all machines. */
export function changed(what: 'providers' | 'machine', id?: string) {
  const { e, closed } = compute()
  if (!closed.aborted) e.events.emit({ kind: 'app', app: 'compute', what, ...present({ id }) })
}

import { WebSocket } from 'ws'
import { type Engine, perEngine } from '#packages/engine'
import { Clock } from '#packages/store'
import { storage } from '../storage/index.ts'
import { joinAreas } from './join-areas.ts'
import { POLL_MS, REDIAL } from './shared.ts'
import type { FeatureState } from './types/feature-state.ts'
import type { World } from './types/world.ts'

/**
 * What the app has of the engine in hand. Routes and functions read it here; all else is given it,
 * since several engines in one process may talk to each other.
 */
export const tessary = perEngine((e) => {
  const closing = new AbortController()
  e.onClose(() => closing.abort())
  const n: FeatureState = {
    e,
    h: e.store.open(storage),
    sw: worldOf(e),
    closed: closing.signal,
    on: undefined as never,
    presence: new Map(),
    friendsOn: new Map(),
    sent: new Map(),
    refused: {},
    stops: [],
    started: false,
    chainOps: Promise.resolve(),
    heads: { differ: 0, seen: new Set() },
    off: new Set(),
    inflight: new Map(),
  }
  n.on = joinAreas(n, [])
  return n
})

function worldOf(e: Engine): World {
  return {
    env: process.env,
    now: e.store.now,
    wall: Clock.wall,
    fetch: e.fetch,
    WebSocket,
    backoff: REDIAL,
    poll: POLL_MS,
    start: (command, args) => e.programs.spawn(command, args, { plain: true }),
  }
}

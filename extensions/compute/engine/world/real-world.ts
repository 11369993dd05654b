import { setTimeout as wait } from 'node:timers/promises'
import { COMPUTE_IMAGE } from '#packages/compute-providers'
import { isRecord, parseJson, problemOf, TessaryError } from '#packages/contracts'
import type { Engine } from '#packages/engine'
import type { Machines } from '../types/state.ts'
import type { ComputeWorld } from '../types/world.ts'
import { caffeine } from './caffeine.ts'
import { freePort } from './free-port.ts'
import { machineJoins } from './machine-joins.ts'
import { askOwn } from './own-door.ts'

const AGAIN_MS = 1000
/** An engine that has just started may be slow, but its port answers at once. */
const ANSWER_MS = 10_000

/** The world as it is: the person’s devices are reached through the engine’s own routes, as a press. */
export function realWorld(e: Engine, machines: Machines, closed: AbortSignal): ComputeWorld {
  return {
    async here() {
      try {
        const { device = null, handle = null } = await askOwn('GET', '/tessary?look=1')
        return { here: device, person: handle }
      } catch (error) {
        e.log('compute: this computer’s own device couldn’t be read', problemOf(error))
        return { here: null, person: null }
      }
    },
    image: () => `${COMPUTE_IMAGE}:${process.env.TESSARY_VERSION || 'latest'}`,
    port: () => freePort(machines.all().map(({ door }) => door)),

    async door(engine, door, token) {
      const answer = await askMachine(engine, `${door}/setup`, token).catch(() => undefined)
      await answer?.body?.cancel()
      return answer?.ok === true
    },

    async key(engine, door, token) {
      const answer = await askMachine(engine, `${door}/tessary`, token)
      const view = parseJson(await answer.text())
      const device = isRecord(view) ? view.device : undefined
      if (isRecord(device) && typeof device.id === 'string') return device.id
      throw new TessaryError('The machine didn’t say which picture is its own.', {
        detail: `GET /tessary: ${answer.status}`,
        status: 502,
      })
    },

    tessary: machineJoins(() => wait(AGAIN_MS, undefined, { signal: closed, ref: false })),
    again: AGAIN_MS,
    awake: caffeine(e),
  }
}

function askMachine({ fetch }: Engine, address: string, token: string) {
  const headers = { authorization: `Bearer ${token}` }
  return fetch(address, { headers, signal: AbortSignal.timeout(ANSWER_MS) })
}

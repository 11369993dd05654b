import { TessaryError } from '#packages/contracts'
import type { MachineJoins } from '../types/world.ts'
import { askOwn } from './own-door.ts'

const MACHINES = '/tessary/pair/machine'

/** Why a machine didn’t come in, by how its join ended; refused for a wrong picture is "pick". */
const ENDS: Record<string, string | undefined> = {
  gone: 'Its join ended: this computer began to add another device.',
  pick: 'That wasn’t its picture, so it wasn’t added.',
  refused: 'It was refused, so it wasn’t added.',
  expired: 'It wasn’t added in time: a machine waits for five minutes.',
}

/** Machines join through the routes of the person’s own devices. `pause` is the time between two looks. */
export function machineJoins(pause: () => Promise<void>): MachineJoins {
  const joinOf = (hash: string) => askOwn('GET', `${MACHINES}/${encodeURIComponent(hash)}`)

  return {
    async startMachineJoin(name) {
      const { join, hash } = await askOwn('POST', MACHINES, { name })
      return { join: String(join), hash: String(hash) }
    },

    async isOpen(hash) {
      if (!hash) return false
      const { state } = await joinOf(hash)
      return state === 'open' || state === 'offered' || state === 'joined'
    },

    async joined(hash, { offered, isAwaited }) {
      let wasOffered = false
      while (isAwaited()) {
        const { state, device, choices, why } = await joinOf(hash)
        const id = state === 'joined' ? idOf(device) : undefined
        if (id) return id
        if (state !== 'open' && state !== 'offered') throw notAdded(state, why)
        if (!wasOffered && Array.isArray(choices)) {
          wasOffered = true
          await offered(choices.map(String))
        }
        await pause()
      }
      // It may have come in just before.
      return idOf((await joinOf(hash)).device)
    },

    async accept(hash, pick) {
      await askOwn('POST', `${MACHINES}/${encodeURIComponent(hash)}/accept`, { pick })
    },

    async removeDevice(device) {
      const path = `/tessary/devices/${encodeURIComponent(device)}/remove`
      const { told } = await askOwn('POST', path)
      if (told !== false) return
      throw new TessaryError('The server hears of it once this computer is connected.')
    },
  }
}

function idOf(device: unknown) {
  const { id } = (device ?? {}) as { id?: unknown }
  return typeof id === 'string' && id ? id : undefined
}

function notAdded(state: unknown, why: unknown) {
  const end = state === 'joined' ? 'gone' : why === 'pick' ? 'pick' : String(state)
  return new TessaryError(ENDS[end] ?? `It wasn’t added: its join is ${end}.`, { status: 409 })
}

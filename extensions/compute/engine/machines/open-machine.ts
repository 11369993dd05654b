import { TessaryError } from '#packages/contracts'
import type { MachineDoor } from '../types/views.ts'
import { needHand } from './hands.ts'
import { machineOf } from './machine-view.ts'

/** What the desktop shell opens a machine’s window with. */
export async function openMachine(id: string): Promise<MachineDoor> {
  const { name, state, door } = machineOf(id)
  if (state !== 'running' || !door) {
    const why = state === 'stopped' ? 'is stopped. Start it first.' : 'isn’t ready yet.'
    throw new TessaryError(`${name} ${why}`, { status: 409 })
  }
  const { TESSARY_TOKEN: token = '' } = await needHand(id)
  return { name, door, token }
}

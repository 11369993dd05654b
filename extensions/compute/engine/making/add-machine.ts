import { badInput, problemOf, TessaryError } from '#packages/contracts'
import { machineOf, machineView } from '../machines/machine-view.ts'
import { compute } from '../state/compute.ts'
import type { MachineView } from '../types/views.ts'

/** The person picked a machine’s picture. With the wrong one it never joins. */
export async function addMachine(id: string, pick: unknown): Promise<MachineView> {
  const { making, world } = compute()
  const { name, pair } = machineOf(id)
  const { at, ask, failed } = making.get(id) ?? {}
  if (!pair || at !== 'join' || !ask || failed) {
    throw new TessaryError(`${name} isn’t waiting to be added.`, { status: 409 })
  }
  if (typeof pick !== 'string' || !ask.choices.includes(pick)) {
    throw badInput('Pick one of the four pictures.')
  }
  try {
    await world.tessary.accept(pair, pick)
  } catch (error) {
    const problem = problemOf(error)
    throw new TessaryError(problem.line, { ...problem, status: 409 })
  }
  return machineView(machineOf(id))
}

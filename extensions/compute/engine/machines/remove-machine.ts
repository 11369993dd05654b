import type { ComputeDriver } from '#packages/compute-providers'
import { problemOf } from '#packages/contracts'
import { forgetProvider, foundOf } from '../providers/found.ts'
import { settle, withProvider } from '../providers/settle.ts'
import { changed, compute } from '../state/compute.ts'
import { driverHere } from '../state/driver-of.ts'
import type { MachineRow } from '../types/machine.ts'
import type { Removed } from '../types/views.ts'
import { forgetHand } from './hands.ts'
import { keepAwake } from './keep-awake.ts'
import { inMachineTurn } from './machine-turns.ts'
import { machineOf } from './machine-view.ts'

/** Removes a machine with all that is in it, and takes it off the person’s devices. */
export function removeMachine(id: string): Promise<Removed> {
  const { machines, making, turns } = compute()
  machineOf(id)
  // Whatever makes it gives up at its next step.
  making.delete(id)
  return inMachineTurn(id, async () => {
    const row = machineOf(id)
    const driver = driverHere(row.provider)
    // What is still being made, its maker removes.
    if (driver && row.providerId && row.state !== 'making') {
      await withProvider(driver, () => removeContainer(driver, row))
    }
    await forgetSecrets(row)
    machines.del(id)
    turns.delete(id)
    keepAwake()
    changed('machine', id)
    if (driver) settle(driver)
    return row.device ? takeOffList(row.device) : { told: true }
  })
}

async function removeContainer(driver: ComputeDriver, { providerId, name, ...row }: MachineRow) {
  const state = await driver.state(providerId).catch(() => undefined)
  if (!state) {
    // It may have been removed from this computer, and its machines with it.
    forgetProvider(driver)
    if (!(await foundOf(driver)).found) {
      const what = `${name} was removed while ${driver.name} didn’t answer`
      compute().e.log(`compute: ${what}: ${providerId} may still be in it`)
      return
    }
  }
  try {
    // Of one whose container is gone, its home and its secrets may still be there.
    await driver.remove(providerId)
  } catch (error) {
    if (state !== 'gone' && row.state !== 'gone') throw error
    const { line, detail } = problemOf(error)
    compute().e.log(`compute: what ${name} left behind couldn’t be removed: ${line}`, detail)
  }
}

async function forgetSecrets({ id, name }: MachineRow) {
  try {
    await forgetHand(id)
  } catch (error) {
    const { line, detail } = problemOf(error)
    compute().e.log(`compute: ${name}’s secrets couldn’t be forgotten: ${line}`, detail)
  }
}

async function takeOffList(device: string): Promise<Removed> {
  try {
    await compute().world.tessary.removeDevice(device)
    return { told: true }
  } catch (error) {
    return { told: false, said: problemOf(error).line }
  }
}

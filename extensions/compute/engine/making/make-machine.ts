import type { ComputeDriver, Hand, MadeMachine } from '#packages/compute-providers'
import { problemOf } from '#packages/contracts'
import { changeMachine } from '../machines/change-machine.ts'
import { forgetProvider } from '../providers/found.ts'
import { settle, withProvider } from '../providers/settle.ts'
import { compute } from '../state/compute.ts'
import type { MachineRow } from '../types/machine.ts'
import { bringIn } from './bring-in.ts'
import { failMaking, moveMaking } from './making.ts'

/** Has the provider make a machine, and brings it in among the person’s devices. */
export async function makeMachine(driver: ComputeDriver, row: MachineRow, hand: Hand) {
  const { making, closed } = compute()
  let machine: MadeMachine
  try {
    machine = await withProvider(driver, () => madeBy(driver, row, hand))
  } catch (error) {
    if (closed.aborted) return
    forgetProvider(driver)
    return failMaking(row.id, error)
  }

  if (closed.aborted) return
  if (!making.has(row.id)) return removeUnwanted(driver, row.name, machine)
  try {
    changeMachine(row.id, { ...machine, state: 'running' })
  } catch (error) {
    // The disk is full. A machine that isn’t written down would be nobody’s.
    await removeUnwanted(driver, row.name, machine)
    return failMaking(row.id, error)
  }
  await bringIn(row.id)
}

async function madeBy(driver: ComputeDriver, { id, name, ...row }: MachineRow, hand: Hand) {
  const { world, making } = compute()
  return driver.make(
    {
      name,
      offer: row.offer,
      size: row.size,
      image: row.image,
      env: { TESSARY_DEVICE_NAME: name },
      hand,
      port: await world.port(),
      onName: (providerId) => changeMachine(id, { providerId }),
    },
    ({ line }) => moveMaking(id, making.get(id)?.at ?? 'make', line),
  )
}

/** The person removed it while it was made, or it can’t be written down. */
async function removeUnwanted(driver: ComputeDriver, name: string, { providerId }: MadeMachine) {
  try {
    await withProvider(driver, () => driver.remove(providerId))
  } catch (error) {
    const { line, detail } = problemOf(error)
    const what = `${name} was removed while it was made, and ${driver.name} couldn’t remove it`
    compute().e.log(`compute: ${what}: ${line}`, detail)
  }
  settle(driver)
}

import { type ComputeDriver, type Hand, MachineGone } from '#packages/compute-providers'
import { TessaryError } from '#packages/contracts'
import { bringIn } from '../making/bring-in.ts'
import { withProvider } from '../providers/settle.ts'
import { compute } from '../state/compute.ts'
import { driverOf } from '../state/driver-of.ts'
import { inBackground } from '../state/in-background.ts'
import type { MachineRow } from '../types/machine.ts'
import type { MachineView } from '../types/views.ts'
import { changeMachine } from './change-machine.ts'
import { needHand } from './hands.ts'
import { inMachineTurn } from './machine-turns.ts'
import { machineOf, machineView } from './machine-view.ts'

/** Starts a machine that the person stopped. One that never came in asks for its picture again. */
export function startMachine(id: string): Promise<MachineView> {
  return inMachineTurn(id, async () => {
    const { making } = compute()
    const { row, driver } = finishedMachine(id)
    const hand = await needHand(id)
    await orGone(row, () => withProvider(driver, () => startWith(driver, row, hand)))
    changeMachine(id, { state: 'running', wanted: 'running' })
    const isComingIn = making.has(id) && !making.get(id)?.failed
    if (!row.device && !isComingIn) {
      // Its engine has forgotten the join that it had.
      changeMachine(id, { pair: '' })
      making.set(id, { at: 'make' })
      inBackground(`adding ${row.name} again`, () => bringIn(id))
    }
    return machineView(machineOf(id))
  })
}

/** Stops a machine. It stays stopped over a restart of this engine. */
export function stopMachine(id: string): Promise<MachineView> {
  return inMachineTurn(id, async () => {
    const { row, driver } = finishedMachine(id)
    // First: whoever quits the app meanwhile finds it stopped too.
    changeMachine(id, { wanted: 'stopped' })
    await orGone(row, () => withProvider(driver, () => driver.stop(row.providerId)))
    changeMachine(id, { state: 'stopped' })
    return machineView(machineOf(id))
  })
}

/** An engine that runs reads no hand: it would lie there, token and key in clear. */
async function startWith(driver: ComputeDriver, { providerId }: MachineRow, hand: Hand) {
  if ((await driver.state(providerId)) !== 'running') await driver.start(providerId, hand)
}

function finishedMachine(id: string) {
  const row = machineOf(id)
  const { name, state, providerId, door } = row
  if (state === 'making') throw new TessaryError(`${name} is still being made.`, { status: 409 })
  // Its container’s name is there before the container.
  if (!providerId || !door) throw new TessaryError(`${name} was never made.`, { status: 409 })
  const driver = driverOf(row.provider)
  if (state !== 'gone') return { row, driver }
  throw new TessaryError(`${name} is gone from this computer: Remove it, and make another.`, {
    status: 409,
  })
}

async function orGone(row: MachineRow, work: () => Promise<void>) {
  try {
    await work()
  } catch (error) {
    if (error instanceof MachineGone) changeMachine(row.id, { state: 'gone', wanted: 'stopped' })
    throw error
  }
}

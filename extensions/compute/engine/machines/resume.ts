import type { ComputeDriver } from '#packages/compute-providers'
import { problemOf } from '#packages/contracts'
import { bringIn } from '../making/bring-in.ts'
import { settle, withProvider } from '../providers/settle.ts'
import { changed, compute } from '../state/compute.ts'
import { driverHere } from '../state/driver-of.ts'
import { inBackground, pause } from '../state/in-background.ts'
import type { MachineRow } from '../types/machine.ts'
import { changeMachine } from './change-machine.ts'
import { needHand } from './hands.ts'
import { keepAwake } from './keep-awake.ts'
import { inMachineTurn } from './machine-turns.ts'

/** An engine that ended while it made machines never finished them. */
export function failUnfinished(): void {
  const { machines } = compute()
  const rows = machines.all().filter(({ state }) => state === 'making')
  if (rows.length > 0) machines.put(...rows.map((row) => ({ ...row, state: 'failed' as const })))
}

/** Takes up the machines as this computer has them, and starts those again that the person left running. */
export async function resumeMachines(): Promise<void> {
  const { machines, drivers, closed } = compute()
  const running: string[] = []
  for (const { id } of machines.all()) {
    if (closed.aborted) return
    if (await inMachineTurn(id, () => resumeMachine(id))) running.push(id)
  }
  if (closed.aborted) return
  keepAwake()
  changed('machine')
  bringInLeftOver(running)
  for (const driver of drivers) settle(driver)
}

/** Tells whether it runs. */
async function resumeMachine(id: string): Promise<boolean> {
  const { machines, e, closed } = compute()
  const row = machines.get(id)
  const driver = row && driverHere(row.provider)
  if (!driver || !row.providerId) return false
  if (row.state === 'failed' && !row.door) await removeCutOff(row, driver)
  if (!['running', 'stopped'].includes(row.state)) return false
  const state = await driver.state(row.providerId).catch(() => undefined)
  if (!state || closed.aborted) return false
  if (state === 'gone') {
    changeMachine(id, { state, wanted: 'stopped' })
    e.log(`compute: ${row.name} is gone from ${driver.name}`)
  } else if (state === 'running' || row.wanted === 'stopped') {
    changeMachine(id, { state })
  } else {
    await startAgain(row, driver)
  }
  return machines.get(id)?.state === 'running'
}

/** The last engine ended while this one was made. Its container may run, and nobody can get into it. */
async function removeCutOff({ name, providerId }: MachineRow, driver: ComputeDriver) {
  try {
    if ((await driver.state(providerId)) !== 'running') return
    await withProvider(driver, () => driver.remove(providerId))
  } catch (error) {
    const { line, detail } = problemOf(error)
    compute().e.log(`compute: what was made of ${name} still runs: ${line}`, detail)
  }
}

async function startAgain(
  { id, name, providerId, pair, device }: MachineRow,
  driver: ComputeDriver,
) {
  const { e, closed } = compute()
  const run = e.runs.start({
    app: 'compute',
    function: 'compute.start',
    origin: 'app',
    what: `Started ${name} again: it was running when this computer last saw it`,
  })
  try {
    const hand = await needHand(id)
    await withProvider(driver, () => driver.start(providerId, hand))
    // An engine that starts again has forgotten the join that it had.
    changeMachine(id, { state: 'running', pair: device ? pair : '' })
    if (!closed.aborted) e.runs.end(run.id, 'worked')
  } catch (error) {
    if (closed.aborted) return
    changeMachine(id, { state: 'stopped' })
    e.runs.end(run.id, 'failed', { error: problemOf(error) })
  }
}

/** Machines that run and aren’t among the person’s devices: the last engine ended before they were added. */
function bringInLeftOver(running: string[]) {
  const { machines, making } = compute()
  const ids = running.filter((id) => {
    const row = machines.get(id)
    return row && !row.device && !making.has(id)
  })
  for (const id of ids) making.set(id, { at: 'make' })
  inBackground('adding machines again', async () => {
    // The pairing that was open before the restart is still being read.
    if (ids.length > 0) await pause()
    await Promise.all(ids.map(bringIn))
  })
}

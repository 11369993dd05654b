import type { ComputeDriver } from '#packages/compute-providers'
import { problemOf } from '#packages/contracts'
import { compute } from '../state/compute.ts'

/*
 * A provider is let go when nothing of the person’s runs in it: its image deleted, its virtual machine
 * stopped. That never happens under a machine being made or started, and neither begins meanwhile.
 */

/** Lets a provider go, after the last time, if nothing needs it then. */
export function settle(driver: ComputeDriver): void {
  const { e, settling, closed } = compute()
  if (!driver.idle || closed.aborted) return

  const last = settling.get(driver.id) ?? Promise.resolve()
  const next = last.then(async () => {
    try {
      await letGo(driver)
    } catch (error) {
      if (closed.aborted) return
      const { line, detail } = problemOf(error)
      const what = `${driver.name}: nothing of yours runs in it, and it wasn’t let go`
      e.log(`${what}: ${line}`, detail)
    }
  })
  settling.set(driver.id, next)
}

/** Work that needs a provider: it waits until the last letting go is over, and holds off the next. */
export async function withProvider<Answer>(
  { id }: ComputeDriver,
  work: () => Promise<Answer>,
): Promise<Answer> {
  const { settling, inMake } = compute()
  let last: Promise<void> | undefined
  while (last !== settling.get(id)) {
    last = settling.get(id)
    await last
  }
  const count = (by: number) => void inMake.set(id, (inMake.get(id) ?? 0) + by)
  count(1)
  try {
    return await work()
  } finally {
    count(-1)
  }
}

async function letGo(driver: ComputeDriver) {
  const { e, machines, making, inMake, closed } = compute()
  if (closed.aborted || inMake.get(driver.id)) return
  const rows = machines.all().filter(({ provider }) => provider === driver.id)
  const needsIt = rows.some(({ id, state }) => {
    const record = making.get(id)
    const isUnderWay = record && !record.failed && record.at !== 'done'
    return isUnderWay || state === 'running' || state === 'making'
  })
  if (needsIt) return

  const result = await driver.idle?.({ image: rows.length === 0 })
  if (result && !closed.aborted) e.log(result.said)
}

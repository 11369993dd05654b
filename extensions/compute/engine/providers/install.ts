import { pastRecording, present, problemOf, TessaryError } from '#packages/contracts'
import { isRecorded } from '#packages/engine'
import { changed, compute } from '../state/compute.ts'
import { driverOf } from '../state/driver-of.ts'
import { inBackground } from '../state/in-background.ts'
import type { Getting } from '../types/making.ts'
import { forgetProvider, foundOf } from './found.ts'

/** Begins to get a provider. It goes on after the answer; `getting` tells how far it is. */
export async function installProvider(id: string): Promise<void> {
  const driver = driverOf(id)
  const { e, getting } = compute()
  const { name } = driver
  if (isRecorded(e.flow)) throw pastRecording(name)
  const provider = await foundOf(driver)
  if (provider.found) {
    throw new TessaryError(`${name} is already on this computer.`, { status: 409 })
  }
  if (provider.can !== 'install' || !driver.install) {
    throw new TessaryError(provider.why, { status: 409 })
  }
  if (getting.get(driver.id)?.state === 'getting') return

  const moved = (line?: string) => {
    getting.set(driver.id, present<Getting>({ state: 'getting', line }))
    changed('providers', driver.id)
  }
  moved()
  const work = driver.install(({ line }) => moved(line))
  inBackground(`${name} wasn’t got`, async () => {
    try {
      await work
      getting.delete(driver.id)
      forgetProvider(driver)
    } catch (error) {
      const line = getting.get(driver.id)?.line
      const failure: Getting = { state: 'failed', line, said: problemOf(error).line }
      getting.set(driver.id, present(failure))
      throw error
    } finally {
      changed('providers', driver.id)
    }
  })
}

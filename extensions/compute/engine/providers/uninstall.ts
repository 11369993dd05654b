import { sizeWords, TessaryError } from '#packages/contracts'
import { changed, compute } from '../state/compute.ts'
import { driverOf } from '../state/driver-of.ts'
import type { Footprint } from '../types/views.ts'
import { forgetProvider, foundOf } from './found.ts'
import { withProvider } from './settle.ts'

/** What a provider of the app’s own takes on the disk. */
export async function footprintOf(id: string): Promise<Footprint> {
  const driver = driverOf(id)
  const use = await driver.footprint?.()
  if (!use) throw notOurs(driver.name)
  return { bytes: use.bytes, size: sizeWords(use.bytes), machines: machineNames(id) }
}

/** Removes a provider of the app’s own from this computer, once it has no machines. */
export async function uninstallProvider(id: string): Promise<void> {
  const driver = driverOf(id)
  const { e, getting, settling } = compute()
  checkEmpty(id)
  const provider = await foundOf(driver)
  if (!provider.found) {
    throw new TessaryError(`${driver.name} isn’t on this computer.`, { status: 409 })
  }
  if (!provider.own || !driver.uninstall) throw notOurs(driver.name)

  const { bytes } = await withProvider(driver, async () => {
    // One may have been asked for meanwhile.
    checkEmpty(id)
    const removal = driver.uninstall?.() ?? Promise.resolve({ bytes: 0 })
    // Machines asked for from now on wait until it is over.
    const over = () => {}
    settling.set(driver.id, removal.then(over, over))
    return removal
  })
  forgetProvider(driver)
  getting.delete(driver.id)
  const size = sizeWords(bytes)
  e.log(`${driver.name} removed from this computer, with everything it kept (${size})`)
  changed('providers', driver.id)
}

function checkEmpty(id: string) {
  const names = machineNames(id)
  if (names.length === 0) return
  throw new TessaryError(`Remove its machines first: ${names.join(', ')}.`, { status: 409 })
}

function machineNames(id: string) {
  return compute()
    .machines.all()
    .flatMap(({ provider, name }) => (provider === id ? [name] : []))
}

function notOurs(name: string) {
  return new TessaryError(`${name} here is yours: it isn’t removed from here.`, { status: 409 })
}

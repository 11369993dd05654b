import type { ComputeDriver } from '#packages/compute-providers'
import { present } from '#packages/contracts'
import { compute } from '../state/compute.ts'
import type { ProvidersView, ProviderView } from '../types/views.ts'
import { foundOf, offersOf } from './found.ts'

/** Every provider of this computer, with what it offers. */
export async function providersView(): Promise<ProvidersView> {
  const { drivers, world } = compute()
  const [here, providers] = await Promise.all([
    world.here(),
    Promise.all(drivers.map(providerView)),
  ])
  return { ...here, providers }
}

async function providerView(driver: ComputeDriver): Promise<ProviderView> {
  const { machines, getting } = compute()
  const { id, name, local } = driver
  const [found, offers] = await Promise.all([foundOf(driver), offersOf(driver)])
  return present({
    id,
    name,
    local,
    found,
    getting: getting.get(id),
    machines: machines.all().filter(({ provider }) => provider === id).length,
    offers,
  })
}

import type { ComputeDriver } from '#packages/compute-providers'
import { missing } from '#packages/contracts'
import { compute } from './compute.ts'

/** The provider of that id; throws when this system knows none. */
export function driverOf(id: string): ComputeDriver {
  const driver = driverHere(id)
  if (!driver) throw missing('There’s no such provider on this computer.')
  return driver
}

export function driverHere(id: string): ComputeDriver | undefined {
  return compute().drivers.find((driver) => driver.id === id)
}

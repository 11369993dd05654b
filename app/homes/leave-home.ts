import { type ComputeDriver, driversOf } from '#packages/compute-providers'
import { notBuilt } from '../not-built.ts'

/** Takes down the machines that a home made on this computer; tells in lines what became of them. */
export async function leaveHome(
  folder: string,
  drivers: ComputeDriver[] = driversOf({ home: folder }),
): Promise<string[]> {
  return notBuilt('leaveHome', folder, drivers)
}

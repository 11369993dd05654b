import { notBuilt } from '../not-built.ts'
import type { ComputeDriver, DriverOptions } from '../types.ts'

/** Docker or Podman as the computer has it; on a Mac also a Colima of the app’s own. */
export function docker(options: DriverOptions = {}): ComputeDriver {
  return notBuilt('docker', options)
}

import { notBuilt } from '../not-built.ts'
import type { ComputeDriver, DriverOptions } from '../types.ts'

/** Docker or Podman as the computer has it; on a Mac also a Colima of the app’s own. */
export function docker(options: DriverOptions = {}): ComputeDriver {
  return {
    id: 'docker',
    name: 'Docker',
    local: true,
    found: async () => notBuilt('docker.found', options),
    offers: async () => notBuilt('docker.offers', options),
    make: async () => notBuilt('docker.make', options),
    start: async () => notBuilt('docker.start', options),
    stop: async () => notBuilt('docker.stop', options),
    remove: async () => notBuilt('docker.remove', options),
    up: async () => notBuilt('docker.up', options),
    state: async () => notBuilt('docker.state', options),
  }
}

import { notBuilt } from '../not-built.ts'
import type { AppleOptions, ComputeDriver } from '../types.ts'

/** Apple’s `container`, on macOS 26 or later with Apple silicon. */
export function appleContainers(options: AppleOptions = {}): ComputeDriver {
  return {
    id: 'apple-containers',
    name: 'Apple’s containers',
    local: true,
    found: async () => notBuilt('appleContainers.found', options),
    offers: async () => notBuilt('appleContainers.offers', options),
    make: async () => notBuilt('appleContainers.make', options),
    start: async () => notBuilt('appleContainers.start', options),
    stop: async () => notBuilt('appleContainers.stop', options),
    remove: async () => notBuilt('appleContainers.remove', options),
    up: async () => notBuilt('appleContainers.up', options),
    state: async () => notBuilt('appleContainers.state', options),
  }
}

import { notBuilt } from '../not-built.ts'
import type { AppleOptions, ComputeDriver } from '../types.ts'

/** Apple’s `container`, on macOS 26 or later with Apple silicon. */
export function appleContainers(options: AppleOptions = {}): ComputeDriver {
  return notBuilt('appleContainers', options)
}

import { appleContainers } from './apple/apple-containers.ts'
import { docker } from './docker/docker.ts'
import type { ComputeDriver, DriverOptions } from './types.ts'

/** Every provider that this system knows, also those that this computer can’t have. */
export function driversOf(options: DriverOptions = {}): ComputeDriver[] {
  return [docker(options), appleContainers(options)]
}

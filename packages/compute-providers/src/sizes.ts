import { notBuilt } from './not-built.ts'
import type { ComputeSize, GivenRoom, HostFacts } from './types.ts'

/** The computer’s room now. A home that isn’t there yet is measured by the folder it will lie in. */
export function readHost(home: string): HostFacts {
  return notBuilt('readHost', home)
}

/** The sizes to offer, the whole computer last. `given` is what the provider may hand out. */
export function localSizes(host: HostFacts, arch: string, given?: GivenRoom): ComputeSize[] {
  return notBuilt('localSizes', host, arch, given)
}

/** What a size id stands for; throws when the computer has no room for it now. */
export function sizeOf(
  id: string,
  host: HostFacts,
): Pick<ComputeSize, 'cpus' | 'memoryMb' | 'diskGb'> {
  return notBuilt('sizeOf', id, host)
}

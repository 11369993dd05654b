import {
  type ChainLink,
  extendsChain,
  headOf,
  verifyChain,
} from '#packages/contracts/tessary-crypto.ts'
import { chainOf, deviceOf, personOf } from '../device/records.ts'
import { changed, log } from '../device/told.ts'
import type { DeviceRecord } from '../types/devices.ts'
import type { FeatureState } from '../types/feature-state.ts'
import { holdList } from './hold.ts'
import { servedFor } from './served.ts'

/**
 * Reads this home’s device list from the relay and keeps it when it holds. Gives its links, none
 * when nobody holds a list, or undefined when it can’t be read or was refused. Goes through
 * `serial`: an older answer that comes late would look like a fork, or undo a new link.
 */
export async function refetch(n: FeatureState): Promise<readonly ChainLink[] | undefined> {
  const person = personOf(n)
  const device = deviceOf(n)
  if (!person || !device) return undefined
  const before = chainOf(n)
  const root = before[0]?.devices[0]?.id
  const served = await servedFor(n, person.handle, root ? { root, seq: before.length } : undefined)
  if (!served || n.closed.aborted) return undefined
  if (personOf(n)?.handle !== person.handle || deviceOf(n)?.id !== device.id) return undefined

  const links = chainOf(n)
  if (served.length === 0 && links.length === 0) return []
  const why = refusedFor(served, links, { handle: person.handle, device })
  if (why) {
    fork(n, why)
    return undefined
  }
  if (n.fork) {
    n.fork = undefined
    log(n, 'the list on the server follows this Mac’s again')
    changed(n)
  }
  if (served.length !== links.length) holdList(n, served, `the list is at v${served.length}`)
  return served
}

function refusedFor(
  served: readonly ChainLink[],
  held: readonly ChainLink[],
  { handle, device }: { handle: string; device: DeviceRecord },
): string | undefined {
  if (served.length === 0) return 'the server holds no list for this handle, and this Mac holds one'
  const checked = verifyChain(served)
  if (!checked.ok) return `link ${checked.seq} doesn’t hold together (${checked.why})`
  if (served[0]?.handle !== handle) return 'it is another handle’s'
  if (held.length === 0) {
    // Another computer may have begun the list, and this one have lost its copy.
    const isOurs = headOf(served)?.devices.some(({ id }) => id === device.id)
    return isOurs ? undefined : 'its first device isn’t this Mac'
  }
  if (extendsChain(held, served)) return undefined
  return held.length > served.length
    ? 'it is an older list than this Mac’s'
    : 'it doesn’t follow this Mac’s list (a fork)'
}

function fork(n: FeatureState, why: string) {
  if (n.fork === why) return
  n.fork = why
  changed(n)
}

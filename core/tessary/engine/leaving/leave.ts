import { messageOf } from '#packages/contracts'
import { headOf, isEnded } from '#packages/contracts/tessary-crypto.ts'
import { chainOf, deviceOf, personOf } from '../device/records.ts'
import { log } from '../device/told.ts'
import { offHead } from '../link/reconcile.ts'
import { change, listed, postLink } from '../list/change.ts'
import { refetch } from '../list/refetch.ts'
import { serial } from '../list/serial.ts'
import { mayChangeList } from '../pairing/may-change-list.ts'
import type { FeatureState } from '../types/feature-state.ts'
import { endHandle } from './end-handle.ts'
import { forgetHere } from './forget-here.ts'
import { lastOnList } from './last-on-list.ts'
import { LEAVE_SAYS } from './says.ts'

/**
 * Takes this computer off its person’s list, and forgets here all that belongs to the handle. On
 * the last computer that deletes the handle; with `end` it does so or fails.
 */
export async function leave(n: FeatureState, { end = false } = {}) {
  const handle = personOf(n)?.handle
  const device = handle && deviceOf(n)
  const line = device ? await leaveList(n, handle, end) : 'this device left the Tessary'
  await forgetHere(n)
  log(n, line)
}

/** Gives what the log says of it. */
async function leaveList(n: FeatureState, handle: string, end: boolean): Promise<string> {
  if (lastOnList(n) && !offHead(n)) {
    const isConnected = n.link?.isOpen() === true
    if (!isConnected && n.on.endingFor().length > 0) throw LEAVE_SAYS.untold(n, handle)
    // A recovery file may have signed another computer in, which would lose its handle.
    await serial(n, () => refetch(n))
  }

  const deleted = `@${handle} was deleted from the Tessary on its last computer`
  if (isEnded(chainOf(n))) return deleted
  if (offHead(n)) return 'this device, taken off your list, left the Tessary'
  if (lastOnList(n)) {
    await endHandle(n, handle)
    return deleted
  }
  if (end) throw LEAVE_SAYS.notLast(handle)
  await signOffHere(n, handle)
  return 'this device left the Tessary'
}

async function signOffHere(n: FeatureState, handle: string) {
  mayChangeList(n)
  const ownId = deviceOf(n)?.id
  const refused = await change(
    n,
    (head) => listed(head).filter(({ id }) => id !== ownId),
    postLink(n),
  ).then(
    ({ answer, link }) => (link ? undefined : `the server answered ${answer.status}`),
    messageOf,
  )
  // The relay may have taken it, and only its answer have been lost.
  if (refused) await serial(n, () => refetch(n))
  if (!offHead(n)) throw LEAVE_SAYS.away(n, refused)
  log(n, `this device signed itself off @${handle}’s list at v${headOf(chainOf(n))?.seq}`)
}

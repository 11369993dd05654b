import { messageOf } from '#packages/contracts'
import { endLink, headOf, isEnded, signLink } from '#packages/contracts/tessary-crypto.ts'
import { secretOf } from '../device/key.ts'
import { chainOf, deviceOf } from '../device/records.ts'
import { log } from '../device/told.ts'
import { send } from '../frames/send.ts'
import { howMany } from '../how-many.ts'
import { postLink } from '../list/change.ts'
import { refetch } from '../list/refetch.ts'
import { serial } from '../list/serial.ts'
import type { FeatureState } from '../types/feature-state.ts'
import { LEAVE_SAYS } from './says.ts'

/** Ends the person’s list for good, and tells their friends and groups. The handle is free then. */
export async function endHandle(n: FeatureState, handle: string) {
  const head = headOf(chainOf(n))
  const device = deviceOf(n)
  const secret = await secretOf(n)
  if (!head || !device || !secret) throw LEAVE_SAYS.notDeleted(n, handle)
  const link = signLink(secret, endLink(head, { by: device.id, at: n.sw.wall() }))

  // Whoever is in a group only is known no more once it is left.
  const people = n.on.endingFor()
  await n.on.partFrom()
  const hearers = people.filter((to) => send(n, to, 'ended', { ended: true, link }) !== undefined)
  const count = howMany(hearers.length, 'device')
  log(n, `the ending was told to ${count} of your friends and groups`)

  const refused = await postLink(n)(link).then(
    ({ status }) => (status === 200 ? undefined : `the server answered ${status}`),
    messageOf,
  )
  if (refused && !(await endedAnyway(n))) throw LEAVE_SAYS.notDeleted(n, handle, refused)
  log(n, `@${handle}’s chain ended at v${link.seq}: the server freed the handle`)
}

/** The relay may have taken the link, and only its answer have been lost. */
async function endedAnyway(n: FeatureState): Promise<boolean> {
  await serial(n, () => refetch(n))
  return isEnded(chainOf(n))
}

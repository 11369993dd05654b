import { badInput, readPasted, TessaryError } from '#packages/contracts'
import { headOf, pairHash } from '#packages/contracts/tessary-crypto.ts'
import { ensureDevice } from '../device/key.ts'
import { chainOf } from '../device/records.ts'
import { originOf, sameServer } from '../device/settings.ts'
import { log } from '../device/told.ts'
import { pairingIsOpen } from '../link/reconcile.ts'
import type { FeatureState } from '../types/feature-state.ts'
import { holdPairing } from './held-pairing.ts'
import { mayAddDevice } from './may-change-list.ts'
import { registerPairing, takenUntil } from './register-pairing.ts'

/** Why a text that was pasted into Add a device adds none. */
const PASTE_SAYS = {
  none: 'That isn’t the link a new computer shows. Open the Tessary there, type your handle and copy its link.',
  square: 'That is a square’s link, for a phone. Open it on the phone.',
  friend: 'That is an invite to be friends, never a device. It goes in Add a friend.',
  computer: 'That is a link that Add a device made. Paste it on the new computer.',
  server: (theirs: string, ours: string) =>
    `That link is for another Tessary server (${theirs}) than this computer’s (${ours}).`,
  self: 'That is this computer’s own link.',
  listed: 'That computer is on your list already.',
}

/** Opens a pairing for the new computer whose link was pasted here. */
export async function pastePairing(n: FeatureState, text: string): Promise<void> {
  mayAddDevice(n)
  const link = readPasted(text)
  if (link.kind !== 'mac') throw badInput(PASTE_SAYS[link.kind])
  const ours = originOf(n)
  if (!sameServer(link.origin, ours)) {
    throw badInput(PASTE_SAYS.server(link.origin, ours))
  }
  const { device } = await ensureDevice(n)
  if (link.mac === device.id) throw badInput(PASTE_SAYS.self)
  const isListed = headOf(chainOf(n))?.devices.some(({ id }) => id === link.mac)
  if (isListed) throw badInput(PASTE_SAYS.listed)

  const hash = pairHash(link.secret)
  const isHeld = () => n.pairing?.hash === hash && pairingIsOpen(n)
  if (isHeld()) return
  const answer = await registerPairing(n, hash, { by: 'link' })
  if (answer.status === 409) {
    // Pressed twice, the other press may have been quicker.
    if (isHeld()) return
    throw new TessaryError('That link was pasted here already.', {
      fix: 'On the new Mac, press Make a new link, and paste the new one.',
      status: 409,
    })
  }
  takenUntil(answer)
  await holdPairing(n, {
    secret: link.secret,
    hash,
    digits: '',
    purpose: 'device',
    until: answer.until,
    state: 'open',
    link: { mac: link.mac, text: text.trim() },
  })
  log(n, 'a new Mac’s link was pasted')
}

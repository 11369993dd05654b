import { aboutOf, isRecord, nameOf, workOf } from '#packages/contracts'
import { macNamesOf, personOf, trustedOf, writeMacs, writePhones } from '../device/records.ts'
import { log } from '../device/told.ts'
import type { ListedDevice } from '../list/change.ts'
import type { FeatureState } from '../types/feature-state.ts'
import type { Offer, Pairing } from '../types/pairing.ts'
import { movePairing } from './held-pairing.ts'

/**
 * Keeps what a device that is on the list now is called: a phone is answered from here on, and a
 * computer is owed what only this one has. `told` is what the relay says of it.
 */
export function takeIn(
  n: FeatureState,
  hash: string,
  offer: Offer,
  { id, signPub, sealPub, kind }: ListedDevice,
  told?: unknown,
) {
  // The handle may be forgotten meanwhile, or Accept pressed twice.
  const joinedBefore = n.pairing?.hash === hash && n.pairing.state === 'joined'
  if (!personOf(n) || joinedBefore) return
  const name = nameOf(isRecord(told) ? told.name : undefined) ?? offer.name
  const device = { id, signPub, sealPub }
  const record = { ...device, name, joined: n.sw.now() }
  const short = id.slice(0, 8)
  if (kind === 'web') {
    const about = { ...aboutOf(told), ...aboutOf(offer) }
    writePhones(n, [...trustedOf(n).filter((phone) => phone.id !== id), { ...record, ...about }])
    setJoined(n, hash, { id, name, kind, ...about })
    log(n, `a device joined (${short})`)
    return
  }

  const about = workOf(offer)
  writeMacs(n, [...macNamesOf(n).filter((other) => other.id !== id), { ...record, ...about }])
  if (kind === 'machine') {
    setJoined(n, hash, { id, name, kind, ...about })
    log(n, `a machine joined (${short}), by Add this machine`)
  } else if (kind === 'mac') {
    // Owed first: after a crash in between, the next start does all of this again.
    n.on.signedIn(device)
    setJoined(n, hash, { id, name, kind, ...about })
    log(n, `a Mac joined (${short})`)
  }
}

/** Another pairing may be open by now. */
function setJoined(n: FeatureState, hash: string, joined: Pairing['joined']) {
  if (n.pairing?.hash === hash) movePairing(n, { state: 'joined', joined })
}

import { inTurn, isRecord, macLink } from '#packages/contracts'
import { pairHash } from '#packages/contracts/tessary-crypto.ts'
import { background } from '../background.ts'
import { deviceKeychain } from '../device/key.ts'
import { personOf } from '../device/records.ts'
import { originOf } from '../device/settings.ts'
import { changed, log } from '../device/told.ts'
import { pairingIsOpen, reconcile } from '../link/reconcile.ts'
import { refetch } from '../list/refetch.ts'
import { serial } from '../list/serial.ts'
import { perState } from '../per-state.ts'
import { PAIRING_ACCOUNT } from '../shared.ts'
import { squareOf } from '../square.ts'
import type { FeatureState } from '../types/feature-state.ts'
import type { Pairing } from '../types/pairing.ts'
import { phoneLink } from './phone-link.ts'

/*
 * The pairing that this computer has open. While it waits for a device it outlasts a restart; its
 * secret lies in the keychain, and so does a pasted link, which holds it.
 */

/** Where the app’s state keeps it, without the secret. */
const KEY = 'pairing'

/** After the last moment at which the relay takes a device for it. */
const MARGIN_MS = 50

type Kept = Omit<Pairing, 'secret' | 'square' | 'link'> & { link?: { mac: string } }

/** Holds a new pairing. The one before it is over, which the relay learns when its device comes. */
export async function holdPairing(n: FeatureState, pairing: Pairing) {
  n.pairing = pairing
  armExpiry(n)
  await keepSecret(n, pairing.secret)
  pairingMoved(n)
}

/** Brings the held pairing further. */
export function movePairing(n: FeatureState, to: Partial<Pairing>) {
  if (!n.pairing) return
  n.pairing = { ...n.pairing, ...to }
  pairingMoved(n)
}

export function dropPairing(n: FeatureState) {
  n.pairing = undefined
  n.expiry?.()
  n.expiry = undefined
  pairingMoved(n)
}

/** Takes back the pairing that was open before a restart. */
export async function pairingAtStart(n: FeatureState) {
  const savedPairing = n.h.state.get<unknown>(KEY, undefined)
  if (savedPairing === undefined) return
  const pairing =
    personOf(n) && isKept(savedPairing) ? await restorePairing(n, savedPairing) : undefined
  if (n.pairing || n.closed.aborted) return
  n.pairing = pairing
  if (!pairing || !pairingIsOpen(n)) return dropPairing(n)
  armExpiry(n)
  pairingMoved(n)
  const waits = pairing.state === 'offered' ? ', its device waiting for the press' : ''
  log(n, `the pairing open before the restart was taken up again${waits}`)
}

function isKept(value: unknown): value is Kept {
  return isRecord(value) && typeof value.hash === 'string' && typeof value.until === 'number'
}

/** Undefined when its secret can’t be read: no device could prove itself any more. */
async function restorePairing(n: FeatureState, kept: Kept): Promise<Pairing | undefined> {
  const secret = await deviceKeychain(n)
    .get(PAIRING_ACCOUNT)
    .catch(() => null)
  if (!secret || pairHash(secret) !== kept.hash) return undefined
  const { link, ...pairing } = kept
  if (link) {
    const text = macLink(originOf(n), secret, link.mac)
    return { ...pairing, secret, link: { ...link, text } }
  }
  if (!kept.digits) return { ...pairing, secret }
  return { ...pairing, secret, square: await squareOf(phoneLink(n, secret)) }
}

/** Everything that changes the pairing ends here. */
function pairingMoved(n: FeatureState) {
  const open = pairingIsOpen(n)
  if (n.pairing?.machine && !open) n.pairing = { ...n.pairing, secret: undefined }
  // What is kept only serves a restart: a full disk must not undo what the relay took.
  void background(n, 'keeping the pairing for a restart', () => keepPairing(n, open))
  reconcile(n)
  changed(n)
}

async function keepPairing(n: FeatureState, open: boolean) {
  if (open && n.pairing) {
    const { secret: _, square: __, link, ...pairing } = n.pairing
    n.h.state.set(KEY, { ...pairing, ...(link && { link: { mac: link.mac } }) })
  } else if (keeping(n).secret) {
    n.h.state.del(KEY)
    await keepSecret(n, undefined)
  }
}

const keeping = perState((n) => ({
  inTurn: inTurn(),
  /** One may lie in the keychain. */
  secret: n.h.state.get<unknown>(KEY, undefined) !== undefined,
}))

/** One after another, so that the keychain ends up with the last one. */
function keepSecret(n: FeatureState, secret: string | undefined): Promise<void> {
  const state = keeping(n)
  const keychain = deviceKeychain(n)
  state.secret = secret !== undefined
  return state.inTurn(() =>
    background(n, 'keeping the pairing’s secret', () =>
      secret ? keychain.set(PAIRING_ACCOUNT, secret) : keychain.remove(PAIRING_ACCOUNT),
    ),
  )
}

function armExpiry(n: FeatureState) {
  n.expiry?.()
  const restMs = Math.max(0, (n.pairing?.until ?? 0) - n.sw.wall())
  n.expiry = n.e.after(restMs + MARGIN_MS, 'tessary: ending a pairing', () => {
    n.expiry = undefined
    // Its acceptance may have failed here alone: then the list has the device.
    if (n.pairing?.state === 'offered') {
      void background(n, 'reading the list of devices', () => serial(n, () => refetch(n)))
    }
    pairingMoved(n)
  })
}

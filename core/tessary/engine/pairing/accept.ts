import { isRecord, kindOfOffer, TessaryError } from '#packages/contracts'
import { type ChainLink, headOf } from '#packages/contracts/tessary-crypto.ts'
import { call, type RelayAnswer, unexpected } from '../device/call.ts'
import { chainOf, deviceOf } from '../device/records.ts'
import { log } from '../device/told.ts'
import { onHead } from '../joining/read-on-head.ts'
import { change, type ListedDevice, listed, MOVED } from '../list/change.ts'
import { refetch } from '../list/refetch.ts'
import { serial } from '../list/serial.ts'
import { perState } from '../per-state.ts'
import type { FeatureState } from '../types/feature-state.ts'
import type { Offer, Pairing } from '../types/pairing.ts'
import { movePairing } from './held-pairing.ts'
import { mayChangeList } from './may-change-list.ts'
import { refuseAtRelay } from './refuse.ts'
import { takeIn } from './take-in.ts'

/** What a computer or a machine can’t join without. */
const PICK_FIRST = 'Pick the picture that the new device shows: nothing joins without it.'

/**
 * Signs the device on offer onto the list; `pick` is the id under the picture that was picked, empty
 * when none was.
 */
export async function acceptDevice(n: FeatureState, pick = ''): Promise<void> {
  const { pairing } = n
  if (pairing?.state !== 'offered' || !pairing.offer) {
    throw new TessaryError('No device is waiting to join.', {
      fix: 'Start the pairing again and scan the square with your device.',
      status: 403,
    })
  }
  mayChangeList(n)
  checkPick(n, pairing, pairing.offer, pick)

  const { offer, hash } = pairing
  const device = listedAs(offer)
  accepting(n).add(hash)
  try {
    const answer = await signOn(n, pairing, device)
    takeIn(n, hash, offer, device, isRecord(answer?.body) ? answer.body.device : undefined)
  } finally {
    accepting(n).delete(hash)
  }
}

const accepting = perState(() => new Set<string>())

/**
 * Takes in a device that the list has while it still stands here as on offer: nobody could be told
 * that it was accepted, or this engine ended before.
 */
export function finishAccepted(n: FeatureState) {
  const { state, offer, hash = '' } = n.pairing ?? {}
  if (state !== 'offered' || !offer || accepting(n).has(hash)) return
  const device = listedAs(offer)
  const entry = onList(n, device)
  // Another computer may have accepted it for itself.
  const by = entry && chainOf(n)[entry.since - 1]?.by
  if (by && by === deviceOf(n)?.id) takeIn(n, hash, offer, device)
}

function listedAs({ device, by, form }: Offer): ListedDevice {
  return { ...device, kind: kindOfOffer(by, form) }
}

function checkPick(n: FeatureState, pairing: Pairing, offer: Offer, pick: string) {
  const { hash, choices, computer, machine } = pairing
  if (!choices || pick === offer.device.id) return
  if (!pick) {
    if (computer || machine) throw new TessaryError(PICK_FIRST, { status: 403 })
    return
  }
  movePairing(n, { state: 'refused', why: 'pick' })
  log(n, 'a picture was picked that isn’t the offered device’s: refused')
  void refuseAtRelay(n, hash)
  if (machine) {
    throw new TessaryError('That isn’t the machine’s picture: nothing joined.', {
      fix: 'Remove it, and provision it again.',
      status: 403,
    })
  }
  throw new TessaryError('That isn’t the picture on your device: nothing joined.', {
    fix: computer ? 'Make a new link in Add a device.' : 'Start again for a new square.',
    status: 403,
  })
}

/** Gives the relay’s answer; undefined when the list has the device already. */
async function signOn(
  n: FeatureState,
  pairing: Pairing,
  device: ListedDevice,
): Promise<RelayAnswer | undefined> {
  if (onList(n, device)) return undefined
  try {
    return await signOnNow(n, pairing, device)
  } catch (error) {
    // The relay may have taken it, and only its answer have been lost.
    await serial(n, () => refetch(n))
    if (onList(n, device)) return undefined
    throw error
  }
}

async function signOnNow(n: FeatureState, { hash, until }: Pairing, device: ListedDevice) {
  if (n.sw.wall() > until) throw runOut()
  const { answer, link } = await change(
    n,
    (head) => [...listed(head).filter(({ id }) => id !== device.id), device],
    (next) => postAccept(n, hash, device, next),
  )
  if (link && onHead(link, device, device.kind)) return answer
  if (answer.status === 410) throw runOut()
  if (answer.status === 409 && isRecord(answer.body) && answer.body.error === MOVED) {
    throw new TessaryError('Your list of devices changed while this one was joining.', {
      fix: 'Press Sign it in again.',
      status: 409,
    })
  }
  throw unexpected('POST /pair/accept', answer)
}

async function postAccept(
  n: FeatureState,
  hash: string,
  { id, signPub, sealPub }: ListedDevice,
  link: ChainLink,
) {
  const body = { hash, device: { id, signPub, sealPub }, link }
  const answer = await call(n, 'POST', '/pair/accept', body, { signed: true })
  // Only a link that the relay took may go on the list that is held here.
  if (answer.status === 200 && !(isRecord(answer.body) && answer.body.joined)) {
    throw unexpected('POST /pair/accept', answer)
  }
  return answer
}

/** The device as the held list has it, if that is just as it was offered. */
function onList(n: FeatureState, device: ListedDevice) {
  const head = headOf(chainOf(n))
  return head && onHead(head, device, device.kind)
}

function runOut() {
  return new TessaryError('This pairing has run out.', {
    fix: 'Start the pairing again.',
    status: 410,
  })
}

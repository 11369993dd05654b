import { isRecord, PAIR_DIGITS_TAKEN, TessaryError } from '#packages/contracts'
import { makePairDigits, makePairSecret, pairHash } from '#packages/contracts/tessary-crypto.ts'
import type { RelayAnswer } from '../device/call.ts'
import { log } from '../device/told.ts'
import { squareOf } from '../square.ts'
import type { FeatureState } from '../types/feature-state.ts'
import { holdPairing } from './held-pairing.ts'
import { mayAddDevice } from './may-change-list.ts'
import { phoneLink } from './phone-link.ts'
import { registerPairing, takenUntil } from './register-pairing.ts'

/** Opens a pairing for a phone, which joins by the square or by six digits. */
export async function startPairing(n: FeatureState): Promise<void> {
  mayAddDevice(n)
  const secret = makePairSecret()
  const hash = pairHash(secret)
  let digits = makePairDigits()
  let answer = await registerPairing(n, hash, { digits })
  if (digitsAreTaken(answer)) {
    digits = makePairDigits()
    answer = await registerPairing(n, hash, { digits })
  }
  if (answer.status === 429) throw tooSoon(answer)
  takenUntil(answer)
  const { until } = answer
  const square = await squareOf(phoneLink(n, secret))
  await holdPairing(n, { secret, hash, digits, purpose: 'device', until, state: 'open', square })
  log(n, 'a pairing started')
}

/** Opens a pairing whose link another computer pastes. */
export async function startComputerLink(n: FeatureState): Promise<void> {
  mayAddDevice(n)
  const secret = makePairSecret()
  const hash = pairHash(secret)
  const answer = await registerPairing(n, hash, { by: 'link' })
  takenUntil(answer)
  await holdPairing(n, {
    secret,
    hash,
    digits: '',
    purpose: 'device',
    until: answer.until,
    state: 'open',
    computer: true,
  })
  log(n, 'a computer’s link was made, to copy')
}

function digitsAreTaken({ status, body }: RelayAnswer) {
  return status === 409 && isRecord(body) && body.error === PAIR_DIGITS_TAKEN
}

function tooSoon({ body }: RelayAnswer) {
  const retryMs = isRecord(body) && typeof body.retry === 'number' ? body.retry : 60_000
  const seconds = Math.max(1, Math.ceil(retryMs / 1_000))
  return new TessaryError('One pairing a minute.', {
    fix: `Wait ${seconds} seconds, then start the pairing again.`,
    status: 429,
  })
}

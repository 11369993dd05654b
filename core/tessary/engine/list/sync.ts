import { chainOf, deviceOf, personOf, unsignedOf, writeUnsigned } from '../device/records.ts'
import { log } from '../device/told.ts'
import { perState } from '../per-state.ts'
import type { FeatureState } from '../types/feature-state.ts'
import { change, ensureChain, listed, postLink } from './change.ts'
import { refetch } from './refetch.ts'
import { serial } from './serial.ts'

const AGAIN_MS = 5 * 60_000

const removals = perState(() => ({ due: false }))

/**
 * Hands over later what the relay refused now: the link may stay open for weeks, and friends trust
 * a lost phone until then.
 */
export function removeLater(n: FeatureState) {
  if (removals(n).due) return
  removals(n).due = true
  n.e.after(AGAIN_MS, 'tessary: handing over a removal', () => {
    removals(n).due = false
    // Each connect hands them over as well.
    if (n.link?.isOpen() && unsignedOf(n).length > 0) return sync(n)
  })
}

/** Brings the list up to date, and the removals that the relay hasn’t taken yet to the relay. */
export async function sync(n: FeatureState) {
  if (!personOf(n) || !deviceOf(n)) return
  try {
    const head = await serial(n, async () => {
      if (chainOf(n).length > 0) await refetch(n)
      return ensureChain(n)
    })
    const unsigned = unsignedOf(n)
    if (!head || unsigned.length === 0) return
    const { link } = await change(
      n,
      (newest) => listed(newest).filter(({ id }) => !unsigned.includes(id)),
      postLink(n),
    )
    if (!link) return
    writeUnsigned(
      n,
      unsignedOf(n).filter((id) => !unsigned.includes(id)),
    )
    log(n, 'a removal from before reached the server')
  } catch (error) {
    log(n, 'the list couldn’t be read from the server just now', error)
  } finally {
    if (unsignedOf(n).length > 0) removeLater(n)
  }
}

import { signRequest } from '#packages/contracts/tessary-crypto.ts'
import { secretOf } from '../device/key.ts'
import { originOf } from '../device/settings.ts'
import type { FeatureState } from '../types/feature-state.ts'

const PATH = '/connect'

/**
 * The relay’s web socket for this device; undefined while there is no key. A device that is on no
 * list adds its public keys. It holds a signature by which anyone could connect as this device: it
 * belongs in no log.
 */
export async function addressFor(
  n: FeatureState,
  keys: Record<string, string> = {},
): Promise<string | undefined> {
  const secret = await secretOf(n)
  if (!secret) return undefined
  const signature = signRequest(secret, { method: 'GET', path: PATH, time: n.sw.wall() })
  const query = new URLSearchParams({ ...signature, ...keys })
  return `${originOf(n).replace(/^http/, 'ws')}${PATH}?${query}`
}

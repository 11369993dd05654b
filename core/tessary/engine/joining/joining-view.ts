import { macLink, present } from '#packages/contracts'
import { deviceOf } from '../device/records.ts'
import { originOf } from '../device/settings.ts'
import type { FeatureState } from '../types/feature-state.ts'

/** The joining as the window shows it. */
export function joiningView(n: FeatureState) {
  const { joining } = n
  const ownId = deviceOf(n)?.id
  if (!joining || !ownId) return null
  const { handle, state, secret, copied, mac, v, why } = joining
  return present({
    handle,
    state,
    link: secret && !copied ? macLink(originOf(n), secret, ownId) : undefined,
    pasted: copied && true,
    mac: ownId,
    by: mac && (mac.name || (copied ? 'your computer' : 'your Mac')),
    v,
    why,
  })
}

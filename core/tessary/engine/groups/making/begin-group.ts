import { changeHash, firstChange, signChange } from '#packages/contracts/tessary-crypto.ts'
import { chainOf, ownOthers } from '../../device/records.ts'
import { log } from '../../device/told.ts'
import { send } from '../../frames/send.ts'
import type { FeatureState } from '../../types/feature-state.ts'
import { writeGroup } from '../records.ts'
import { noKey } from '../says.ts'
import { signerOf } from '../signer.ts'

/**
 * Makes a group of this person alone, and tells their other computers; gives its id. Only to be
 * called within `serially`.
 */
export async function beginGroup(n: FeatureState, name: string, logLine: string): Promise<string> {
  const { by, secret } = await signerOf(n)
  const root = chainOf(n)[0]?.devices[0]?.id
  if (!root) throw noKey()
  const change = signChange(secret, firstChange({ name, by, root, at: n.sw.wall() }))
  const id = changeHash(change)
  writeGroup(n, { id, changes: [change], since: n.sw.now() })
  log(n, logLine)
  for (const device of ownOthers(n)) {
    if (device.kind === 'mac') send(n, device, 'group', { group: id, change })
  }
  return id
}

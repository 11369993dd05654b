import { type ChainLink, headOf } from '#packages/contracts/tessary-crypto.ts'
import { trustedOf, writePhones } from '../device/records.ts'
import { log } from '../device/told.ts'
import type { FeatureState } from '../types/feature-state.ts'

/** What the phone that began the list is called until it says its name. */
export const LITE_PHONE = 'Your phone'

/** This computer answers the phone that let it in. */
export function trustLiteRoot(n: FeatureState, links: readonly ChainLink[], name = LITE_PHONE) {
  const rootId = links[0]?.devices[0]?.id
  const root = headOf(links)?.devices.find(({ id, kind }) => id === rootId && kind === 'web')
  const phones = trustedOf(n)
  if (!root || phones.some(({ id }) => id === root.id)) return
  const { id, signPub, sealPub } = root
  writePhones(n, [...phones, { id, signPub, sealPub, name, joined: n.sw.now() }])
}

/** It has the person’s only computer to keep it. False when it couldn’t be made. */
export async function makeBackupKey(n: FeatureState): Promise<boolean> {
  try {
    return await n.on.backupKey()
  } catch (error) {
    log(n, 'your backup’s key could not be made here yet', error)
    return false
  }
}

import { replaceDevice } from '../device/key.ts'
import { deviceOf, personOf } from '../device/records.ts'
import { log } from '../device/told.ts'
import type { FeatureState } from '../types/feature-state.ts'
import { forgetHere } from './forget-here.ts'

/**
 * For a device whose key is gone: it gets a new one and has no handle any more. The old device stays
 * on its list, where another computer can take it off.
 */
export async function startOver(n: FeatureState) {
  if (!deviceOf(n)) return
  const handle = personOf(n)?.handle
  log(n, `this device starts over${handle ? `, leaving @${handle}’s list as it is` : ''}`)
  await replaceDevice(n, () => forgetHere(n))
}

import type { DeviceSecret } from '#packages/contracts/tessary-crypto.ts'
import type { Keychain } from '#packages/store'
import type { DeviceRecord } from '../types/devices.ts'
import type { FeatureState } from '../types/feature-state.ts'

/** This device’s secret keys; undefined when it has none, throws when they can’t be read. */
export async function secretOf(n: FeatureState): Promise<DeviceSecret | undefined> {
  throw new Error(`not here yet: ${n.started}`)
}

/** This device’s record and keys, made when it has none. */
export async function ensureDevice(
  n: FeatureState,
): Promise<{ device: DeviceRecord; secret: DeviceSecret }> {
  throw new Error(`not here yet: ${n.started}`)
}

/** Where this app’s keys are kept: under an account for each. */
export function deviceKeychain(n: FeatureState): Keychain {
  throw new Error(`not here yet: ${n.started}`)
}

import { isBackupKey, makeBackupKey } from '#packages/contracts/tessary-crypto.ts'
import { deviceKeychain } from '../device/key.ts'
import { BACKUP_ACCOUNT } from '../shared.ts'
import type { FeatureState } from '../types/feature-state.ts'

/** The key that this home’s backups are sealed with, made and kept when there is none. */
export async function ensureKey(n: FeatureState): Promise<string> {
  return (await keptBackupKey(n)) ?? newBackupKey(n)
}

/** Undefined when there is none; throws when it can’t be read now. */
export async function keptBackupKey(n: FeatureState): Promise<string | undefined> {
  const key = await deviceKeychain(n).get(BACKUP_ACCOUNT)
  return isBackupKey(key) ? key : undefined
}

/** Later backups have another key. An earlier one opens by the copy that it holds for each computer. */
export async function newBackupKey(n: FeatureState): Promise<string> {
  const key = makeBackupKey()
  await keepKey(n, key)
  return key
}

export function keepKey(n: FeatureState, key: string): Promise<void> {
  return deviceKeychain(n).set(BACKUP_ACCOUNT, key)
}

export function forgetKey(n: FeatureState): Promise<void> {
  return deviceKeychain(n).remove(BACKUP_ACCOUNT)
}

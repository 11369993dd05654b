import type { HomeKeys } from '#packages/store/light.ts'
import { notBuilt } from '../not-built.ts'
import type { Platform } from '../platform/types.ts'

/** The passcodes of this computer’s homes: in a Mac’s Keychain, else in a sealed file of each home. */
export function keys(
  platform: Pick<Platform, 'system' | 'env' | 'safeStorage'>,
  base: string,
): HomeKeys & Required<Pick<HomeKeys, 'serviceOf'>> {
  return notBuilt('keys', platform, base)
}

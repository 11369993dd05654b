import { platformWords } from '#packages/os'
import type { Platform } from '../platform/types.ts'

type Sealing = Pick<Platform, 'system' | 'safeStorage'>

/** Seals a secret for this account on this computer; the answer is base64. */
export async function sealSecret(platform: Sealing, text: unknown): Promise<string> {
  return platform.safeStorage.seal(await sealable(platform, text))
}

export async function openSecret(platform: Sealing, text: unknown): Promise<string> {
  return platform.safeStorage.open(await sealable(platform, text))
}

/** The text, once the keyring can work on it. */
async function sealable({ system, safeStorage }: Sealing, text: unknown) {
  if (!(await safeStorage.canSeal())) {
    const { computer } = platformWords(system)
    throw new Error(`This ${computer} can’t seal a secret for the app right now.`)
  }
  if (typeof text !== 'string' || !text) throw new Error('Nothing to seal or open.')
  return text
}

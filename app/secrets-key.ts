import { notBuilt } from './not-built.ts'
import type { SafeStorage } from './platform/types.ts'

export type SecretsKey = { key: string } | { why: string }

/** The key of a home’s secrets, made and sealed in its folder the first time; else why there is none. */
export async function homeSecretsKey(
  folder: string,
  safeStorage: SafeStorage,
  options: { platform?: string; random?(count: number): Buffer } = {},
): Promise<SecretsKey> {
  return notBuilt('homeSecretsKey', folder, safeStorage, options)
}

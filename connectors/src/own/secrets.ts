import { messageOf, problemOf, TessaryError } from '#packages/contracts'
import type { KeyStore } from '#packages/models'
import type { OwnConnector } from '../types.ts'

export interface OwnSecrets {
  /** A key or token. */
  key?: string
  /** The environment values of a server that is started here. */
  env?: Record<string, string>
}

/** What own connectors keep out of their rows. */
export function ownSecrets(vault: KeyStore) {
  const keyName = (id: string) => `own.${id}`
  const envName = (id: string) => `own.${id}.env`

  /** A locked keychain must not read as “nothing kept”: the next save would make it so. */
  async function read(name: string) {
    let found: unknown
    try {
      found = await vault.source(name)
    } catch (error) {
      const { fix } = problemOf(error)
      throw new TessaryError('Its key can’t be read now.', {
        detail: messageOf(error),
        fix: fix ?? 'Unlock this device’s keychain, then try again.',
        status: 503,
      })
    }
    return found ? vault.get(name) : undefined
  }

  async function write(name: string, text: string | undefined) {
    if (text !== undefined) await vault.set(name, text)
    else await vault.remove(name).catch(() => {})
  }

  return {
    async of({ id, key, run }: OwnConnector): Promise<OwnSecrets> {
      const [kept, env] = await Promise.all([
        key ? read(keyName(id)) : undefined,
        run && 'env' in run && run.env.length ? read(envName(id)) : undefined,
      ])
      return { key: kept, env: env ? JSON.parse(env) : undefined }
    },
    /** Replaces both; what is left out is forgotten. */
    async keep(id: string, { key, env }: OwnSecrets) {
      const isEmpty = !env || !Object.keys(env).length
      await write(keyName(id), key)
      await write(envName(id), isEmpty ? undefined : JSON.stringify(env))
    },
  }
}

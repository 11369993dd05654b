import { messageOf, problemOf, TessaryError } from '#packages/contracts'
import type { KeyStore } from '#packages/models'
import type { OwnConnector, OwnPlace } from '../types.ts'
import { mayHoldKey, placeOf, withNames } from './place.ts'

export interface OwnSecrets {
  /** A key or token. */
  key?: string
  /** The environment values of a server that is started here. */
  env?: Record<string, string>
}

/** What own connectors keep out of their rows. */
export function ownSecrets(vault: KeyStore, now: () => number) {
  const keyName = (id: string) => `own.${id}`
  const envName = (id: string) => `own.${id}.env`
  const placeName = (id: string) => `own.${id}.place`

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

  async function readPlace(row: OwnConnector): Promise<OwnPlace> {
    if (!row.sealed) return placeOf(row)
    const text = await read(placeName(row.id))
    if (text) return JSON.parse(text)
    throw new TessaryError(`This device doesn’t know any more where ${row.id} is.`, {
      fix: 'Remove it and add it again.',
      status: 404,
    })
  }

  /**
   * Puts where it is into the keychain, and gives the row without it. On a device that keeps no
   * secrets a row without any stays as it is.
   */
  async function seal(row: OwnConnector): Promise<OwnConnector> {
    const place = placeOf(row)
    try {
      await vault.set(placeName(row.id), JSON.stringify(place))
    } catch (error) {
      if (mayHoldKey(place)) throw error
      return row
    }
    return { ...withNames(row), sealed: now() }
  }

  return {
    seal,
    async of(row: OwnConnector): Promise<OwnSecrets & { place: OwnPlace }> {
      const { id, key, run } = row
      const [place, kept, env] = await Promise.all([
        readPlace(row),
        key ? read(keyName(id)) : undefined,
        run && 'env' in run && run.env.length ? read(envName(id)) : undefined,
      ])
      return { place, key: kept, env: env ? JSON.parse(env) : undefined }
    },
    /** Replaces all; what is left out is forgotten. Gives the row as it is stored. */
    async keep(row: OwnConnector, { key, env }: OwnSecrets) {
      const sealed = await seal(row)
      const isEmpty = !env || !Object.keys(env).length
      await write(keyName(row.id), key)
      await write(envName(row.id), isEmpty ? undefined : JSON.stringify(env))
      return sealed
    },
    async forget(id: string) {
      for (const name of [keyName(id), envName(id), placeName(id)]) await write(name, undefined)
    },
  }
}

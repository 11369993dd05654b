import { isRecord, parseJson, present } from '#packages/contracts'
import type { ConnectCore, SignInClient } from '../types.ts'
import { oauthOf } from './oauth-services.ts'

export const NO_CLIENT_FILE =
  'That isn’t a Google client file. Download it again from the console’s Clients page.'

/** The client that the person typed, or whose file they dropped; undefined when it is none. */
export function clientIn(service: string, text: string): SignInClient | undefined {
  return service === 'google' ? clientFile(text) : { id: text.trim() }
}

/** The client in a file from Google’s console. */
export function clientFile(text: string): SignInClient | undefined {
  const file = parseJson(text)
  if (!isRecord(file)) return undefined
  const client = [file.installed, file.web].find(isRecord) ?? file
  const { client_id: id, client_secret: secret } = client
  if (!id || typeof id !== 'string') return undefined
  return { id, ...(secret && typeof secret === 'string' ? { secret } : {}) }
}

export function envClient(service: string, env: ConnectCore['env']): SignInClient | undefined {
  const prefix = oauthOf(service)?.env
  const id = env[`${prefix}_CLIENT_ID`]?.trim()
  if (!prefix || !id) return undefined
  return present({ id, secret: env[`${prefix}_CLIENT_SECRET`]?.trim() || undefined })
}

/**
 * The client to sign in with when none is given: the account’s own, the service’s, that of another
 * account, else the environment’s. Keys that can’t be read count as none: the person gives it again.
 */
export async function clientFor(core: ConnectCore, service: string, account: string) {
  const own = await keptClient(core, service, account).catch(() => undefined)
  return own ?? envClient(service, core.env)
}

/** Rejects when the keys can’t be read. */
export async function keptClient({ accounts }: ConnectCore, service: string, account: string) {
  const row = accounts.row(service, account)
  const own = row && (await accounts.keysOf(row)).client
  const client = own ?? (await accounts.clientKept(service))
  if (client) return client
  for (const other of accounts.rows(service)) {
    const { client } = await accounts.keysOf(other)
    if (client) return client
  }
  return undefined
}

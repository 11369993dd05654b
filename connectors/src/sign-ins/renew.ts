import { messageOf } from '#packages/contracts'
import { offline } from '#packages/engine'
import type { AccountRow, ConnectCore } from '../types.ts'
import { oauthOf } from './oauth-services.ts'
import { envClient, keptClient } from './sign-in-client.ts'
import { type Tokens, tokenCall } from './token-calls.ts'

/** A new key from an account’s refresh token, as `SignIns.renew` says. */
export async function renew(core: ConnectCore, row: AccountRow): Promise<Tokens | undefined> {
  const { connector: service } = row
  if (!oauthOf(service)) return undefined
  const { refresh, client } = await readForRenewal(core, row)
  return refresh && client ? tokenCall(core, service, client, { refresh }) : undefined
}

async function readForRenewal(core: ConnectCore, row: AccountRow) {
  const { connector: service, account } = row
  try {
    const { refresh, client } = await core.accounts.keysOf(row)
    // A refresh token is good only with its own client. One that isn’t kept was the environment’s.
    const own = client ?? envClient(service, core.env)
    return { refresh, client: own ?? (await keptClient(core, service, account)) }
  } catch (error) {
    throw offline(core.def(service), `Its sign-in can’t be read now: ${messageOf(error)}`)
  }
}

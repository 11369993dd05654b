import { badInput } from '#packages/contracts'
import type { ConnectCore, PendingSignIn, SignInClient, SignInEnd } from '../types.ts'
import { authorizeUrl, newState, newVerifier } from './authorize-link.ts'
import { type Asked, begin, orUnfinished, refuse } from './begin-and-end.ts'
import { connectAccount } from './connect-account.ts'
import { mustOauthOf } from './oauth-services.ts'
import { clientFor, clientIn, envClient, NO_CLIENT_FILE } from './sign-in-client.ts'
import { type Tokens, tokenCall } from './token-calls.ts'

/** Opens the service’s page in the browser, which comes back to `redirect`. */
export async function signInBrowser(
  core: ConnectCore,
  asked: Asked,
  { file, redirect }: { file?: string; redirect: string },
) {
  const { service, slot } = asked
  const text = file?.trim()
  const client = text ? clientIn(service, text) : await clientFor(core, service, slot)
  if (!client) throw badInput(text ? NO_CLIENT_FILE : 'Drop your client’s file first.')
  if (!client.secret) {
    throw badInput('That client file has no secret. Pick Desktop app when you make the client.')
  }
  if (text) await core.accounts.keepClient(service, client)
  openPageOf(core, asked, { how: 'oauth', client, redirect })
}

/** Opens the service’s page in the browser, which shows a code to paste; `code` is that code. */
export async function signInByCode(
  core: ConnectCore,
  asked: Asked,
  { id, code }: { id?: string; code?: string },
) {
  const { service, slot, way } = asked
  const signIn = core.pending.at(service, slot)
  if (code?.trim() && signIn?.how === 'code' && signIn.way === way) {
    await exchange(core, signIn, code.trim())
    return
  }
  const client = id?.trim() ? clientIn(service, id) : await clientFor(core, service, slot)
  if (!client) throw badInput('Paste your app key first.')
  openPageOf(core, asked, { how: 'code', client })
}

/** The browser came back from a service’s page. */
export async function cameBack(
  core: ConnectCore,
  { state, code }: { state?: string; code?: string },
): Promise<SignInEnd> {
  const signIn = core.pending
    .of()
    .find((one) => one.how === 'oauth' && one.verifier && one.state === state)
  if (!state || !signIn) return { done: 'stale' }
  const { name } = core.def(signIn.id)
  if (code) return { done: await exchange(core, signIn, code), name }
  refuse(core, signIn)
  return { done: 'refused', name }
}

/** Connects the account whose tokens a sign-in brings; undefined when the service refused them. */
export function keepTokens(
  core: ConnectCore,
  signIn: PendingSignIn,
  ask: () => Promise<Tokens | undefined>,
): Promise<SignInEnd['done']> {
  return orUnfinished(core, signIn, async () => {
    const tokens = await ask()
    if (!tokens) {
      refuse(core, signIn)
      return 'refused'
    }
    const { key: token, refresh, expires } = tokens
    const brought = { key: { token }, refresh, expires, client: clientToKeep(core, signIn) }
    return connectAccount(core, signIn, { ...brought, via: 'oauth' })
  })
}

/** The environment’s own is read from there each time. */
function clientToKeep({ env }: ConnectCore, { id: service, client }: PendingSignIn) {
  return client?.id === envClient(service, env)?.id ? undefined : client
}

function openPageOf(
  core: ConnectCore,
  asked: Asked,
  { how, client, redirect }: { how: 'oauth' | 'code'; client: SignInClient; redirect?: string },
) {
  const secrets = { state: newState(), verifier: newVerifier() }
  const url = authorizeUrl(mustOauthOf(asked.service), client, { ...secrets, redirect })
  begin(core, asked, how, { ...secrets, client, redirect, url })
  core.open(url)
}

async function exchange(core: ConnectCore, signIn: PendingSignIn, code: string) {
  const { id: service, client, verifier, redirect } = signIn
  // The code is good once: a page that loads twice, or a second press, must not spend it again.
  if (!verifier || !client) return 'stale'
  signIn.verifier = undefined
  return keepTokens(core, signIn, () =>
    tokenCall(core, service, client, { code, verifier, redirect }),
  )
}

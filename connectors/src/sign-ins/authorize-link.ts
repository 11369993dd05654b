import { createHash, randomBytes } from 'node:crypto'
import type { SignInClient } from '../types.ts'
import type { OAuthService } from './oauth-services.ts'

/** Proves to the service that whoever brings the code also asked for it. */
export function newVerifier() {
  return randomBytes(32).toString('base64url')
}

/** Tells the engine which sign-in a way back belongs to. */
export function newState() {
  return randomBytes(18).toString('base64url')
}

export function challengeOf(verifier: string) {
  return createHash('sha256').update(verifier).digest('base64url')
}

/** The page where the person allows it. Without `redirect` that page shows a code to paste. */
export function authorizeUrl(
  { authorize, scopes, extra }: Pick<OAuthService, 'authorize' | 'scopes' | 'extra'>,
  client: SignInClient,
  { redirect, state, verifier }: { redirect?: string; state: string; verifier: string },
) {
  const link = new URL(authorize ?? '')
  const query: Record<string, string> = {
    client_id: client.id,
    ...(redirect ? { redirect_uri: redirect } : {}),
    response_type: 'code',
    state,
    ...(scopes.length ? { scope: scopes.join(' ') } : {}),
    code_challenge: challengeOf(verifier),
    code_challenge_method: 'S256',
    ...extra,
  }
  for (const [name, value] of Object.entries(query)) link.searchParams.set(name, value)
  return link.href
}

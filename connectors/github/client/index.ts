import { blocked, TessaryError } from '#packages/contracts'
import {
  answer,
  type ConnectorKit,
  defineClient,
  notConnected,
  reach,
  slowDown,
} from '#packages/engine'
import { checkGhAccount } from './gh-account.ts'
import { ghFailed } from './gh-failed.ts'
import type { Kept } from './kept.ts'
import { isSpent, rateLimitWait, waitInWords } from './rate-limit.ts'
import { ACCEPT, API, headersFor } from './requests.ts'
import type { GitHubUser } from './types.ts'

/** What a read without an account says of all that it can’t see. */
export const PRIVATE_REPO = 'Private repo. Connect GitHub to read it.'

const GH_MS = 30_000

export interface CallOptions {
  method?: string
  /** Sent as JSON. */
  body?: unknown
  /** Names the thing asked for in a failure. */
  what?: string
}

/**
 * GitHub as the account in hand reaches it: through gh, GitHub’s own program, when the account was
 * connected through it, else with the account’s key. Paths are relative to the API’s address.
 */
export const client = defineClient({
  key: 'connector.github',
  make(kit) {
    const memory = new WeakMap<ConnectorKit, Kept>()

    function keptOf(using: ConnectorKit) {
      const kept: Kept = memory.get(using) ?? { behind: new Map(), paced: 0 }
      memory.set(using, kept)
      return kept
    }

    /** An answer without a body gives undefined. */
    async function call<Body>(path: string, options: CallOptions = {}): Promise<Body> {
      // The same all through: an account connected meanwhile must not fail what was sent already.
      const using = kit()
      const via = using.via()
      if (!via) throw notConnected(using)
      return via === 'cli' ? throughGh(using, path, options) : withKey(using, path, options)
    }

    /** Who the account is, asked once. */
    async function user(): Promise<GitHubUser> {
      const memory = keptOf(kit())
      memory.user ??= (await call<GitHubUser | undefined>('user', { what: 'Your account' })) ?? {}
      if (memory.user.login) memory.me ??= memory.user.login
      return memory.user
    }

    return {
      call,
      user,

      /** A read that works without an account too, for all that anyone may see. */
      async read<Body>(path: string, what?: string): Promise<Body> {
        const using = kit()
        return using.via() ? call(path, what ? { what } : {}) : asAnyone(using, path, what)
      },

      kept: () => keptOf(kit()),

      /** The account in one line, for Settings. */
      async identity() {
        const { login, name } = await user()
        return login && `@${login}${name ? ` · ${name}` : ''}`
      },

      now: () => kit().now(),
      sleep: (ms: number) => kit().sleep(ms),
    }
  },
})

async function throughGh<Body>(
  kit: ConnectorKit,
  path: string,
  { method = 'GET', body, what = 'That' }: CallOptions,
): Promise<Body> {
  if (method !== 'GET') await checkGhAccount(kit)
  const isSent = body !== undefined
  const args = ['api', path, '-X', method, '-H', `Accept: ${ACCEPT}`]
  const result = await kit.run('gh', isSent ? [...args, '--input', '-'] : args, {
    timeout: GH_MS,
    ...(isSent && { input: JSON.stringify(body) }),
  })
  if (result.code !== 0) throw ghFailed(kit, result, what)
  const json = result.out.trim()
  return (json ? JSON.parse(json) : undefined) as Body
}

async function withKey<Body>(
  kit: ConnectorKit,
  path: string,
  { method = 'GET', body, what }: CallOptions,
): Promise<Body> {
  const key = await kit.key()
  if (!key) throw notConnected(kit)
  const isSent = body !== undefined
  const response = await reach(kit, `${API}/${path}`, {
    method,
    headers: { ...headersFor(key), ...(isSent && { 'content-type': 'application/json' }) },
    body: isSent ? JSON.stringify(body) : null,
  })
  const wait = rateLimitWait(response, kit.now()) ?? (await waitInWords(response))
  if (wait !== undefined) throw slowDown(kit, wait)
  return answer<Body>(kit, response, what)
}

async function asAnyone<Body>(kit: ConnectorKit, path: string, what?: string): Promise<Body> {
  const response = await reach(kit, `${API}/${path}`, { headers: headersFor() })
  const { status, headers } = response
  if (status === 404) {
    throw new TessaryError(PRIVATE_REPO, {
      fix: 'Connect GitHub with your account, then read it again.',
      detail: `GET ${path}: 404 without an account`,
      status,
    })
  }
  if ((status === 403 || status === 429) && isSpent(headers)) {
    throw new TessaryError('GitHub won’t answer more reads without an account for now.', {
      fix: 'Connect GitHub to read it now, or ask again in an hour.',
      status: 429,
    })
  }
  if (status === 401 || status === 403) {
    throw blocked(
      'GitHub didn’t allow that without an account.',
      'Connect GitHub, then read it again.',
    )
  }
  return answer<Body>(kit, response, what)
}

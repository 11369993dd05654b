import type { TessaryError } from '#packages/contracts'
import { answer, type ConnectorKit, defineClient, notConnected, reach } from '#packages/engine'
import { USERINFO } from './addresses.ts'
import { gogFor } from './gog.ts'

interface RequestParts {
  method?: string
  /** Sent as JSON. */
  body?: unknown
  /** A failure that has words of its own, by the answer’s status. */
  fails?(status: number): TessaryError | undefined
}

/**
 * Google as the account in hand reaches it. An account that was connected through gog has no key:
 * every operation asks `gog()` first, and calls the API only when that gives nothing.
 */
export const client = defineClient({
  key: 'connector.google',
  make(kit) {
    const addresses = new WeakMap<ConnectorKit, string>()

    /** The JSON of an answer; `what` names the thing asked for in a failure. */
    async function api<Body>(
      url: string,
      { method = 'GET', body, fails }: RequestParts = {},
      what?: string,
    ): Promise<Body> {
      // The same all through: an account connected meanwhile must not fail what was sent already.
      const using = kit()
      const key = await using.key()
      if (!key) throw notConnected(using)
      const isSent = body !== undefined
      const response = await reach(using, url, {
        method,
        headers: {
          authorization: `Bearer ${key}`,
          ...(isSent && { 'content-type': 'application/json' }),
        },
        body: isSent ? JSON.stringify(body) : null,
      })
      const failure = fails?.(response.status)
      if (failure) throw failure
      return answer<Body>(using, response, what)
    }

    /** The account’s e-mail address, undefined when Google doesn’t say. */
    async function address() {
      const using = kit()
      const cached = using.account() ?? addresses.get(using)
      if (cached) return cached
      const { email } = await api<{ email?: string }>(USERINFO, {}, 'Your Google account')
      if (email) addresses.set(using, email)
      return email || undefined
    }

    return {
      gog() {
        const using = kit()
        const account = using.account()
        return account ? gogFor(using, account) : undefined
      },

      api,
      address,

      /** The account in one line, for Settings. */
      identity: () => address().catch(() => undefined),

      now: () => kit().now(),
      sleep: (ms: number) => kit().sleep(ms),
    }
  },
})

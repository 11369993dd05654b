import type { TessaryError } from '#packages/contracts'
import { answer, type ConnectorKit, defineClient, notConnected, reach } from '#packages/engine'
import { USERINFO } from './addresses.ts'
import { gogFor } from './gog.ts'

interface RequestParts {
  method?: string
  /** Sent as JSON. */
  body?: unknown
  /** What it means when Google doesn’t allow this request. */
  denied?(): TessaryError
}

/**
 * Google as the account in hand reaches it. An account that was connected through gog has no key:
 * every operation asks `gog()` first, and calls the API only when that gives nothing.
 */
export const client = defineClient({
  key: 'connector.google',
  make(kit) {
    const addresses = new WeakMap<ConnectorKit, string>()

    async function request(url: string, { method = 'GET', body }: RequestParts = {}) {
      const using = kit()
      const key = await using.key()
      if (!key) throw notConnected(using)
      const headers = { authorization: `Bearer ${key}` }
      if (body === undefined) return reach(using, url, { method, headers })
      return reach(using, url, {
        method,
        headers: { ...headers, 'content-type': 'application/json' },
        body: JSON.stringify(body),
      })
    }

    /** The account’s e-mail address, undefined when Google doesn’t say. */
    async function address() {
      const using = kit()
      const known = using.account() ?? addresses.get(using)
      if (known) return known
      const response = await request(USERINFO)
      const { email } = await answer<{ email?: string }>(using, response, 'Your Google account')
      if (email) addresses.set(using, email)
      return email || undefined
    }

    return {
      gog() {
        const using = kit()
        const account = using.account()
        return account ? gogFor(using, account) : undefined
      },

      /** The answer whatever its status, for callers that tell a failure by it; then `read`. */
      request,
      read: <Body>(response: Response, what?: string) => answer<Body>(kit(), response, what),

      /** The JSON of an answer; `what` names the thing asked for in a failure. */
      async api<Body>(url: string, parts: RequestParts = {}, what?: string): Promise<Body> {
        const response = await request(url, parts)
        if (response.status === 403 && parts.denied) throw parts.denied()
        return answer<Body>(kit(), response, what)
      },

      address,

      /** The account in one line, for Settings. */
      identity: () => address().catch(() => undefined),

      now: () => kit().now(),
      sleep: (ms: number) => kit().sleep(ms),
    }
  },
})

import { type ConnectorKit, defineClient, notConnected } from '#packages/engine'
import { fileOf } from './file.ts'
import type { Auth, Kept } from './kept.ts'
import { domainOf } from './key-check.ts'
import { method, type Params } from './method.ts'

/** Slack as the account in hand reaches it: one workspace, as the person. */
export const client = defineClient({
  key: 'connector.slack',
  make(kit) {
    const memory = new WeakMap<ConnectorKit, { key: string; kept: Kept }>()

    /**
     * What is remembered of the account. Accounts are named by workspace, so another key may be
     * another person’s: the memory begins anew with it.
     */
    async function kept(): Promise<Kept> {
      const using = kit()
      const key = await using.key()
      if (!key) throw notConnected(using)
      const cached = memory.get(using)
      if (cached?.key === key) return cached.kept
      const fresh: Kept = { known: new Map(), dms: new Map() }
      memory.set(using, { key, kept: fresh })
      return fresh
    }

    function call<Answer>(name: string, params?: Params, post?: boolean): Promise<Answer> {
      return method<Answer>(kit(), name, params, post)
    }

    /** Whose account it is, asked once. */
    async function me(): Promise<Auth> {
      const memory = await kept()
      memory.auth ??= await call<Auth>('auth.test')
      return memory.auth
    }

    return {
      call,
      kept,
      me,
      file: (link: string) => fileOf(kit(), link),

      /** The account in one line, for Settings. */
      async identity() {
        const { url, team, user } = await me()
        return [domainOf(url) ?? (team || 'Slack'), user].filter(Boolean).join(' · ')
      },

      now: () => kit().now(),
      sleep: (ms: number) => kit().sleep(ms),
    }
  },
})

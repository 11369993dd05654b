import { missing } from '#packages/contracts'
import {
  answer,
  type ConnectorKit,
  defineClient,
  notConnected,
  reach,
  stoppedTaking,
} from '#packages/engine'
import { WHOAMI } from './addresses.ts'

/** The Hub as anyone reads it, and as the account in hand does when there is one. */
export const client = defineClient({
  key: 'connector.huggingface',
  make(kit) {
    const identities = new WeakMap<ConnectorKit, string>()

    /** The JSON at an address; `what` names the thing asked for in a failure. */
    async function hub<Body>(address: string, what = 'That'): Promise<Body> {
      const using = kit()
      const key = await using.key()
      const headers = key ? { authorization: `Bearer ${key}` } : undefined
      const response = await reach(using, address, { headers })
      // To those without a key the Hub says of what isn’t there that they may not see it.
      if (!key && response.status === 401) {
        throw missing(`${what} isn’t on ${using.name}, or the key can’t see it.`)
      }
      if (key && response.status === 401) {
        // What is public stays readable though the key stopped working.
        const failure = stoppedTaking(using)
        const open = await reach(using, address)
        if (open.status === 401) throw failure
        return answer<Body>(using, open, what)
      }
      return answer<Body>(using, response, what)
    }

    return {
      hub,

      /** The account in one line, for Settings. */
      async identity(): Promise<string> {
        const using = kit()
        const cached = identities.get(using)
        if (cached) return cached
        if (!(await using.key())) throw notConnected(using)
        const { name, fullname } = await hub<{ name?: string; fullname?: string }>(
          WHOAMI,
          'Your account',
        )
        const line = [name, fullname].filter(Boolean).join(' · ') || using.name
        identities.set(using, line)
        return line
      },
    }
  },
})

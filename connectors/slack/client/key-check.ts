import { ask, type Way } from '#packages/engine'
import type { Auth } from './kept.ts'
import { API } from './method.ts'
import type { SlackConversation } from './types.ts'

/** As many channels as are counted. */
const MOST = 200

interface Checked {
  ok?: boolean
}

/** Whose token it is, and how many channels it sees: counting may fail, the token is good then. */
export const look: NonNullable<Way['look']> = async ({ token }, context) => {
  const init = { headers: { authorization: `Bearer ${token}` } }
  const auth = await ask<Auth & Checked>(context, `${API}/auth.test`, init, ({ ok }) => !ok)
  const visible = await ask<Checked & { channels?: SlackConversation[] }>(
    context,
    `${API}/users.conversations?types=public_channel,private_channel&exclude_archived=true&limit=${MOST}`,
    init,
  ).catch(() => undefined)

  const { user, team } = auth
  const account = domainOf(auth.url)
  const who = user ? `@${user}${team ? ` in ${team}` : ''}` : team
  return {
    ok: true,
    ...(who && { who }),
    ...(account && { account }),
    ...(visible?.ok && { seen: `We can see ${channels(visible.channels?.length ?? 0)}.` }),
  }
}

/** The host of a workspace’s address. */
export function domainOf(address: string | undefined): string | undefined {
  return (address && URL.parse(address)?.host) || undefined
}

function channels(n: number) {
  return `${n >= MOST ? `${MOST}+` : n} ${n === 1 ? 'channel' : 'channels'}`
}

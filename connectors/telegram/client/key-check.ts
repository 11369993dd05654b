import { count } from '#packages/contracts'
import { ask, type Way } from '#packages/engine'
import { methodAddress } from './addresses.ts'
import type { Answer, Bot } from './types.ts'
import { MOST_UPDATES } from './updates.ts'

/** Which bot it is, and how much waits for it; the count may fail, the token is good then. */
export const look: NonNullable<Way['look']> = async ({ token = '' }, context) => {
  const get = <Result>(method: string) =>
    ask<Answer<Result>>(context, methodAddress(token, method), {}, ({ ok }) => ok !== true)

  const { username } = (await get<Bot>('getMe')).result
  const waiting = await get<unknown>(`getUpdates?limit=${MOST_UPDATES}`).catch(() => undefined)
  const name = username ? `@${username}` : 'Your bot'
  return {
    ok: true,
    ...(username && { who: name, account: username }),
    ...(Array.isArray(waiting?.result) && { seen: seenBy(name, waiting.result.length) }),
  }
}

function seenBy(bot: string, waiting: number): string {
  if (!waiting) return `${bot} has no messages yet. Send it one in Telegram.`
  const messages = waiting < MOST_UPDATES ? count(waiting, 'message') : `${MOST_UPDATES}+ messages`
  return `${bot} has ${messages} waiting.`
}

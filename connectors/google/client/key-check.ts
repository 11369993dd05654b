import { count } from '#packages/contracts'
import { ask, type Way } from '#packages/engine'
import { CAL_API, USERINFO } from './addresses.ts'

/** Whose key it is, and how many calendars it sees: the calendars may fail, the key is good then. */
export const look: NonNullable<Way['look']> = async ({ token }, context) => {
  const init = { headers: { authorization: `Bearer ${token}` } }
  const { email } = await ask<{ email?: string }>(context, USERINFO, init)
  const calendars = await ask<{ items?: unknown[] }>(
    context,
    `${CAL_API}/users/me/calendarList?maxResults=250`,
    init,
  ).catch(() => undefined)

  const counted = calendars?.items && count(calendars.items.length, 'calendar')
  return {
    ok: true,
    ...(email && { who: email, account: email }),
    ...(counted && { seen: `We can see your mail and ${counted}.` }),
  }
}

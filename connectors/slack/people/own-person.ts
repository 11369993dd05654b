import { present } from '#packages/contracts'
import { client } from '../client/index.ts'
import type { Auth } from '../client/kept.ts'
import type { SlackUser } from '../client/types.ts'

/** Whose key it is, as Slack says now. */
export async function ownPerson() {
  const auth = await client.call<Auth>('auth.test')
  const { user_id: id, user: handle = '', team = '', url } = auth
  const read = client.call<{ user?: SlackUser }>('users.info', { user: id })
  const { real_name: realName, profile, tz_label } = (await read.catch(() => undefined))?.user ?? {}
  const name = realName || profile?.real_name || handle
  return {
    summary: `You are ${name} (@${handle}) in ${team} on Slack`,
    data: present({
      name,
      handle: `@${handle}`,
      shown: profile?.display_name || undefined,
      title: profile?.title || undefined,
      workspace: team,
      timezone: tz_label || undefined,
      link: url,
    }),
  }
}

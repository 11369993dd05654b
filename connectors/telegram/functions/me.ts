import { z } from 'zod'
import { defineFunction, withAccount } from '#packages/contracts'
import { ACCOUNT, LINKS } from '../client/addresses.ts'
import { client } from '../client/index.ts'
import type { Bot } from '../client/types.ts'

export const fn = defineFunction({
  name: 'telegram.me',
  tier: 'read',
  says: withAccount(
    'Your Telegram bot: its name, its @handle, and whether it can join and read groups',
    ACCOUNT,
  ),
  input: z.object({}),
  effect: ['reads'],
  needs: ['telegram'],
  story: {
    doing: () => 'Looking at your Telegram bot',
    done: (_, { summary }) => summary || 'Looked',
  },
  async run() {
    const { first_name: name, username, ...can } = await client.call<Bot>('getMe')
    return {
      summary: `Your bot is ${name}${username ? ` (@${username})` : ''}`,
      data: {
        name,
        ...(username && { handle: `@${username}`, link: `${LINKS}/${username}` }),
        joins_groups: can.can_join_groups ?? false,
        reads_all_group_messages: can.can_read_all_group_messages ?? false,
      },
    }
  },
})

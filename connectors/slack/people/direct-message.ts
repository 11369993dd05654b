import { blocked, missing, TessaryError } from '#packages/contracts'
import { client } from '../client/index.ts'
import { refusalOf } from '../client/method.ts'
import { pagesOf } from '../client/pages.ts'
import type { ConversationPage } from '../conversations/mine.ts'
import type { SlackPerson } from './find.ts'

/** After these Slack starts no direct message with them. */
const NO_DM = [
  ...['cannot_dm_bot', 'messages_tab_disabled', 'user_disabled'],
  ...['user_not_found', 'user_not_visible'],
]

/** The id of the person’s direct message with someone; `open` lets it start one. */
export async function dmOf(person: SlackPerson, open = false): Promise<string> {
  const { dms, mine } = await client.kept()
  const direct = [...(mine?.byId.values() ?? [])].find(
    (conversation) => conversation.is_im && conversation.user === person.id,
  )
  const knownId = dms.get(person.id) ?? direct?.id
  const opened = knownId || !open ? { id: knownId } : await openDm(person)
  const id = opened.id ?? (await findDm(person))
  if (id) {
    dms.set(person.id, id)
    return id
  }
  const none = `You have no direct messages with ${person.name} on Slack yet`
  if (!('refused' in opened)) throw missing(`${none}.`)
  throw blocked(
    `${none}, and your Slack key can’t start one.`,
    'Add im:write to your Slack app’s user scopes, reinstall it, then reconnect Slack; or send to a channel you are both in.',
  )
}

/** Starts one, or gives the one there is; `refused` when the key may not. */
async function openDm({ id, name }: SlackPerson): Promise<{ id?: string; refused?: true }> {
  try {
    const opened = await client.call<{ channel?: { id?: string } }>(
      'conversations.open',
      { users: id },
      true,
    )
    return opened.channel ?? {}
  } catch (error) {
    const detail = refusalOf(error)
    if (detail && NO_DM.includes(detail)) {
      throw new TessaryError(`Slack won’t start a direct message with ${name}.`, {
        fix: 'Send to a channel they are in, by its name, like #web.',
        detail,
        status: 403,
      })
    }
    if (error instanceof TessaryError && error.line.includes('didn’t allow'))
      return { refused: true }
    throw error
  }
}

async function findDm({ id }: SlackPerson) {
  const query = { types: 'im', exclude_archived: true }
  for await (const { channels = [] } of pagesOf<ConversationPage>('users.conversations', query)) {
    const channel = channels.find(({ user }) => user === id)
    if (channel) return channel.id
  }
  return undefined
}

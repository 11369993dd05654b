import { client } from '../client/index.ts'
import { pagesOf } from '../client/pages.ts'
import type { Paged, SlackConversation } from '../client/types.ts'

export type Conversations = Map<string, SlackConversation>
export type ConversationPage = Paged & { channels?: SlackConversation[] }

const CONVERSATIONS_KEPT = 30 * 60_000

/** The conversations that the person is in, by id, as they were read after the time given. */
export async function conversations(after = 0): Promise<Conversations> {
  const memory = await client.kept()
  const at = client.now()
  const { mine } = memory
  if (mine && at - mine.at < CONVERSATIONS_KEPT && mine.at > after) return mine.byId

  const types = 'public_channel,private_channel,mpim,im'
  const byId: Conversations = new Map()
  for await (const { channels = [] } of pagesOf<ConversationPage>(
    'users.conversations',
    { types, exclude_archived: true },
    Number.POSITIVE_INFINITY,
  )) {
    for (const conversation of channels) byId.set(conversation.id, conversation)
  }
  memory.mine = { at, byId }
  return byId
}

/** The handles of those in a group message, by its name: "mpdm-north--south-1". */
export function handlesInGroup(name = ''): string[] {
  const handles = name.replace(/^mpdm-/, '').replace(/-\d+$/, '')
  return handles.split('--').filter(Boolean)
}

export function groupName(name: string | undefined): string {
  return handlesInGroup(name).join(', ')
}

import { client } from '../client/index.ts'
import type { SlackMessage } from '../client/types.ts'
import { learn } from '../people/known.ts'
import { mentioned, plainText } from './plain-text.ts'

/** Tells messages in plain words; whoever wrote them or is named in them is asked about first. */
export async function tellingOf(messages: SlackMessage[], people: (string | undefined)[] = []) {
  // Writers first: Slack soon says no more to whoever asks about all that one message names.
  const writers = messages.map(({ user }) => user)
  await learn([...writers, ...people, ...messages.flatMap(({ text }) => mentioned(text))])
  const { known, mine } = await client.kept()

  /** The id, for someone without a name. */
  const name = (id: string) => known.get(id)?.name ?? id
  const channel = (id: string) => mine?.byId.get(id)?.name
  const person = (id: string | undefined) => (id ? known.get(id) : undefined)

  function who({ user, username, bot_profile: bot }: SlackMessage): string {
    return user ? name(user) : username || bot?.name || 'a bot'
  }

  function isBot({ user, bot_id: bot, subtype }: SlackMessage): boolean {
    return !user || Boolean(bot) || subtype === 'bot_message' || person(user)?.bot === true
  }

  return {
    name,
    person,
    who,
    isBot,
    text: ({ text }: SlackMessage) => plainText(text, { name, channel }),
    by: (message: SlackMessage) => ({
      name: who(message),
      handle: person(message.user)?.handle ?? null,
      bot: isBot(message),
    }),
  }
}

export type Telling = Awaited<ReturnType<typeof tellingOf>>

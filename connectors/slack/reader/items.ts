import { present } from '#packages/contracts'
import type { MessagePerson, ReaderItem } from '#packages/engine'
import { client } from '../client/index.ts'
import type { Auth } from '../client/kept.ts'
import type { SlackConversation } from '../client/types.ts'
import {
  type Conversations,
  conversations,
  groupName,
  handlesInGroup,
} from '../conversations/mine.ts'
import { attachmentsOf } from '../messages/attachments.ts'
import { msOf, threadTsOf } from '../messages/place-in.ts'
import { mentioned } from '../messages/plain-text.ts'
import { type Telling, tellingOf } from '../messages/telling.ts'
import { againOf, looksLikeAFile, readAgain } from './read-again.ts'
import type { FoundMatch } from './search.ts'

const APP_REDIRECT = 'https://slack.com/app_redirect'

/** The messages that a search found, as the Inbox takes them. */
export async function itemsOf(matches: FoundMatch[]): Promise<ReaderItem[]> {
  if (!matches.length) return []
  const [me, known] = [await client.me(), await conversations()]
  const withPlaces = matches.map((match) => ({ match, place: conversationOf(match, known) }))
  const telling = await tellingOf(
    matches,
    withPlaces.map(({ place }) => otherOf(place)),
  )
  const requests = matches.filter(looksLikeAFile).flatMap((match) => {
    return againOf(idOf(match), match.permalink)
  })
  const carried = await readAgain(requests, requests.length).catch(() => ({}))
  return withPlaces.map(({ match, place }) => itemOf(match, { place, me, telling, carried }))
}

interface Around {
  place: SlackConversation
  me: Auth
  telling: Telling
  carried: Awaited<ReturnType<typeof readAgain>>
}

function itemOf(match: FoundMatch, { place, me, telling, carried }: Around): ReaderItem {
  const { user, username, bot_profile: bot, permalink, ts } = match
  const id = idOf(match)
  const threadTs = threadTsOf(permalink)
  const isPrivate = Boolean(place.is_im || place.is_mpim)
  const isChat = isPrivate && !threadTs
  const attachments = carried[id] ?? attachmentsOf(match)
  const people = mentioned(match.text)
  const from: MessagePerson = user
    ? present({
        name: telling.name(user),
        handle: username ? `@${username}` : undefined,
        id: user,
        pic: telling.person(user)?.pic,
      })
    : { name: username || bot?.name || 'A bot' }

  return present<ReaderItem>({
    id,
    thread: isChat ? place.id : `${place.id}/${threadTs ?? ts}`,
    from,
    text: telling.text(match),
    at: msOf(ts),
    link: permalink || `${APP_REDIRECT}?channel=${place.id}`,
    kind: me.user_id && people.includes(me.user_id) ? 'mention' : 'message',
    place: placeWords(place, telling),
    mine: (user && user === me.user_id) || undefined,
    bot: telling.isBot(match) || undefined,
    attachments: attachments.length ? attachments : undefined,
    story: isChat ? 'dm' : 'thread',
    facts: factsOf({ place, people, me, telling }),
  })
}

function placeWords(place: SlackConversation, { name }: Telling): string {
  if (place.is_mpim) return groupName(place.name)
  if (!place.is_im) return `#${place.name || 'channel'}`
  const other = otherOf(place)
  return other ? name(other) : 'a direct message'
}

function factsOf({
  place,
  people,
  me,
  telling: { name, person },
}: Omit<Around, 'carried'> & { people: string[] }) {
  const factsOfPerson = (id: string) => present({ id, name: name(id), handle: person(id)?.handle })
  const mentions = people.map((id) =>
    present({ ...factsOfPerson(id), you: id === me.user_id || undefined }),
  )
  const isPrivate = place.is_im || place.is_mpim
  if (!isPrivate) return mentions.length ? { mentions } : undefined

  const other = otherOf(place)
  const others = place.is_mpim
    ? handlesInGroup(place.name)
        .filter((handle) => handle !== me.user)
        .map((handle) => ({ handle: `@${handle}` }))
    : other && other !== me.user_id
      ? [factsOfPerson(other)]
      : []
  return { direct: true, people: others, ...(mentions.length && { mentions }) }
}

/** Whom a direct message is with. The search puts their id where a channel has its name. */
function otherOf({ is_im: isDirect, user, name = '' }: SlackConversation): string | undefined {
  if (!isDirect) return undefined
  return user || (/^[UW][A-Z0-9]+$/.test(name) ? name : undefined)
}

function conversationOf({ channel }: FoundMatch, known: Conversations): SlackConversation {
  return { ...channel, ...known.get(channel.id) }
}

function idOf({ channel, ts }: FoundMatch) {
  return `${channel.id}/${ts}`
}

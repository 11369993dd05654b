import { defineReader, readSince } from '#packages/engine'
import { client } from '../client/index.ts'
import { msOf, placeIn } from '../messages/place-in.ts'
import { post } from '../messages/post.ts'
import { members, owner, person } from '../people/members.ts'
import { itemsOf } from './items.ts'
import { againOf, readAgain } from './read-again.ts'
import { searchPage, yours } from './search.ts'
import { firstMessage, threadDetail } from './thread.ts'

/** Milliseconds between two calls: Slack allows 20 searches a minute. */
const SLACK_PACE = 3_000

/** The search finds a message up to two minutes after it was sent. */
const SLACK_LAG = 2 * 60_000

/** The most calls for what kept messages carry. */
const CARRIED_CALLS = 10

export const reader = defineReader({
  identity: client.identity,
  pace: SLACK_PACE,

  items(since) {
    const after = since - SLACK_LAG
    const page = async (from: string | null) => {
      const { matches, ...rest } = await searchPage(since, from)
      const fresh = matches.filter(({ ts }) => msOf(ts) > after)
      return { items: await itemsOf(await yours(fresh)), ...rest }
    }
    return readSince(after, page, { sleep: client.sleep, pace: SLACK_PACE })
  },

  async page(since, from) {
    const { matches, total, ...rest } = await searchPage(since, from)
    const own = await yours(matches)
    const share = own.length / matches.length
    return {
      items: await itemsOf(own),
      ...rest,
      ...(total !== undefined && { total: Math.round(total * share) }),
    }
  },

  person,
  members,
  owner,
  file: async (link) => (await client.file(link)) ?? null,
  carried: (items) =>
    readAgain(
      items.flatMap(({ id, link }) => againOf(id, link)),
      CARRIED_CALLS,
    ),
  first: firstMessage,
  detail: threadDetail,

  async send({ thread, text }) {
    const place = placeIn(thread)
    await post(place?.channel ?? thread, text, place?.ts)
  },
})

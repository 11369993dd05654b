import { type Context, Hono } from 'hono'

type Json = Record<string, unknown>

/** A message as tests say it; `thread` is the `ts` of the message it replies to. */
export interface PlayedMessage extends Json {
  channel: string
  ts: string
  user?: string
  text?: string
  thread?: string
}

interface Played {
  /** Ada (U1) is the account’s own person. */
  users?: (Json & { id: string })[]
  /** Those that the person is in. */
  conversations?: (Json & { id: string })[]
  /** Public channels that they aren’t in. */
  others?: (Json & { id: string })[]
  messages?: PlayedMessage[]
  /** By method: Slack’s word for why not. */
  refuses?: Record<string, string>
}

const ADA = { id: 'U1', name: 'ada', real_name: 'Ada Lovelace' }

/**
 * Slack’s Web API for one workspace, as it answers Ada’s token: the search finds a shared file
 * without its files, and says no with a 200.
 *
 *     const slack = playedSlack({ messages: [{ channel: 'C1', ts: tsOf(NOW), user: 'U2', text: 'Tea?' }] })
 *     const { call } = await testConnector(t, FOLDER, { service: slack.fetch })
 */
export function playedSlack({
  users = [],
  conversations = [{ id: 'C1', name: 'web' }],
  others = [],
  messages = [],
  refuses = {},
}: Played = {}) {
  const people = [ADA, ...users]
  const newestFirst = messages.toSorted((a, b) => Number(b.ts) - Number(a.ts))
  const sent: { method: string; body: Json }[] = []
  const app = new Hono()
  const no = (c: Context, error: string) => c.json({ ok: false, error })

  app.use('/api/:method', async (c, next) => {
    const method = c.req.param('method')
    if (c.req.method === 'POST') sent.push({ method, body: await c.req.json() })
    const refused = refuses[method]
    if (refused) return no(c, refused)
    await next()
  })
  app.get('/api/auth.test', (c) => {
    const workspace = { team: 'Acme', url: 'https://acme.slack.com/' }
    return c.json({ ok: true, user_id: 'U1', user: 'ada', ...workspace })
  })

  app.get('/api/users.info', (c) => {
    const user = people.find(({ id }) => id === c.req.query('user'))
    return user ? c.json({ ok: true, user }) : no(c, 'user_not_found')
  })
  app.get('/api/users.list', (c) => c.json({ ok: true, ...pageOf(c, 'members', people) }))

  const ofTypes = (c: Context, list: Json[]) => {
    const types = c.req.query('types')?.split(',') ?? []
    return list.filter(({ is_im: im, is_mpim: mpim, is_private: closed }) =>
      types.includes(im ? 'im' : mpim ? 'mpim' : closed ? 'private_channel' : 'public_channel'),
    )
  }
  app.get('/api/users.conversations', (c) =>
    c.json({ ok: true, ...pageOf(c, 'channels', ofTypes(c, conversations)) }),
  )
  app.get('/api/conversations.list', (c) =>
    c.json({ ok: true, ...pageOf(c, 'channels', ofTypes(c, [...conversations, ...others])) }),
  )
  app.get('/api/conversations.info', (c) => {
    const all = [...conversations, ...others]
    const channel = all.find(({ id }) => id === c.req.query('channel'))
    return channel ? c.json({ ok: true, channel }) : no(c, 'channel_not_found')
  })

  app.get('/api/conversations.history', (c) => {
    const { channel, limit } = c.req.query()
    const messages = newestFirst.filter(
      (message) => message.channel === channel && !message.thread && within(c, message),
    )
    const page = messages.slice(0, Number(limit))
    return c.json({ ok: true, messages: page, has_more: page.length < messages.length })
  })
  app.get('/api/conversations.replies', (c) => {
    const { channel, ts, limit, cursor = '0' } = c.req.query()
    const all = newestFirst.filter((message) => message.channel === channel).toReversed()
    const first = all.find((message) => message.ts === ts)
    if (!first) return no(c, 'thread_not_found')
    const replies = all.filter((message) => message.thread === ts && within(c, message))
    const end = Number(cursor) + Number(limit) - 1
    const hasMore = end < replies.length
    return c.json({
      ok: true,
      messages: [first, ...replies.slice(Number(cursor), end)],
      has_more: hasMore,
      response_metadata: { next_cursor: hasMore ? String(end) : '' },
    })
  })

  app.get('/api/search.messages', (c) => {
    const { query = '', count, page = '1' } = c.req.query()
    const day = (word: string) => Date.parse(RegExp(`${word}:(\\S+)`).exec(query)?.[1] ?? '') / 1000
    const [after, before] = [day('after') || 0, day('before') || Number.POSITIVE_INFINITY]
    const messages = newestFirst.filter(({ ts }) => Number(ts) > after && Number(ts) < before)
    const start = (Number(page) - 1) * Number(count)
    const matches = messages
      .slice(start, start + Number(count))
      .map(({ files: _, ...message }) => ({
        ...message,
        channel: [...conversations, ...others].find(({ id }) => id === message.channel),
        permalink: permalinkOf(message),
      }))
    const pages = Math.ceil(messages.length / Number(count))
    return c.json({ ok: true, messages: { total: messages.length, matches, paging: { pages } } })
  })

  app.post('/api/conversations.open', async (c) => {
    const { users: user } = await c.req.json()
    const directChat = conversations.find((one) => one.is_im && one.user === user)
    return c.json({ ok: true, channel: { id: directChat?.id ?? 'D9NEW' } })
  })
  app.post('/api/:method', (c) => c.json({ ok: true, channel: 'C1', ts: '1800000000.000100' }))

  return { fetch: (request: Request) => app.fetch(request), sent, messages: newestFirst }
}

/** A moment as Slack names the message sent then. */
export function tsOf(at: number): string {
  return (at / 1000).toFixed(6)
}

export function permalinkOf({ channel, ts, thread }: PlayedMessage): string {
  const link = `https://acme.slack.com/archives/${channel}/p${ts.replace('.', '')}`
  return thread ? `${link}?thread_ts=${thread}&cid=${channel}` : link
}

function within(c: Context, { ts }: PlayedMessage) {
  const { oldest = '0', latest = 'Infinity' } = c.req.query()
  return Number(ts) >= Number(oldest) && Number(ts) <= Number(latest)
}

function pageOf(c: Context, name: string, list: Json[]) {
  const { limit, cursor = '0' } = c.req.query()
  const end = Number(cursor) + Number(limit)
  const next = end < list.length ? String(end) : ''
  return { [name]: list.slice(Number(cursor), end), response_metadata: { next_cursor: next } }
}

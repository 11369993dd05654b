import { Hono } from 'hono'

type Json = Record<string, unknown>

/** A mail as tests say it: from Grace about tea unless its headers say otherwise. */
export interface PlayedMail {
  id: string
  at: number
  /** The mail’s own unless given. */
  thread?: string
  /** Only INBOX unless given. */
  labels?: string[]
  /** Plain text. */
  text?: string
  /** What it consists of, in the text’s place. */
  parts?: Json[]
  headers?: Record<string, string>
}

/**
 * Google’s Gmail, Calendar and Sheets as their APIs answer for one account, ada@example.com. Tests
 * put in what the account holds, and read what was sent.
 *
 *     const google = playedGoogle({ mails: [{ id: 'm1', at: NOW, text: 'Tea?' }] })
 *     const { call } = await testConnector(t, FOLDER, { service: google.fetch })
 */
export function playedGoogle({
  mails = [],
  labels = [],
  events = [],
  busy = {},
  tabs = {},
}: {
  mails?: PlayedMail[]
  /** The account’s own; the first is Label_1. */
  labels?: string[]
  /** Of the account’s own calendar, each with `updated`. */
  events?: (Json & { id: string; updated?: string })[]
  /** By calendar id, as free-busy answers it. */
  busy?: Record<string, Json>
  /** The one sheet’s tabs. */
  tabs?: Record<string, string[][]>
} = {}) {
  const messages = mails.map(messageOf).toSorted((a, b) => b.at - a.at)
  const app = new Hono()
  const sent: { path: string; body: Json }[] = []

  app.use(async (c, next) => {
    if (c.req.method !== 'GET') sent.push({ path: c.req.path, body: await c.req.json() })
    await next()
  })
  app.get('/v1/userinfo', (c) => c.json({ email: 'ada@example.com' }))

  const gmail = '/gmail/v1/users/me'
  app.get(`${gmail}/messages`, (c) => {
    const { q = '', maxResults, pageToken } = c.req.query()
    const since = Number(/after:(\d+)/.exec(q)?.[1] ?? 0) * 1000
    const { page, nextPageToken } = pageAt(
      messages.filter(({ at }) => at >= since),
      { maxResults, pageToken },
    )
    const ids = page.map(({ id, threadId }) => ({ id, threadId }))
    return c.json({ messages: ids, nextPageToken, resultSizeEstimate: messages.length })
  })
  app.post(`${gmail}/messages/send`, (c) => c.json({ id: 'm-sent', threadId: 't-sent' }))
  app.get(`${gmail}/messages/:id`, (c) => {
    return found(messages.find(({ id }) => id === c.req.param('id')))
  })
  app.get(`${gmail}/threads`, (c) => {
    const threads = [...new Set(messages.map(({ threadId }) => threadId))]
    return c.json({ threads: threads.map((id) => ({ id })), resultSizeEstimate: threads.length })
  })
  const threadOf = (id: string) => {
    const thread = messages.filter(({ threadId }) => threadId === id).toReversed()
    return found(thread.length ? { id, messages: thread } : undefined)
  }
  app.get(`${gmail}/threads/:id`, (c) => threadOf(c.req.param('id')))
  app.post(`${gmail}/threads/:id/modify`, (c) => threadOf(c.req.param('id')))
  app.get(`${gmail}/labels/INBOX`, (c) => c.json({ threadsUnread: 1, threadsTotal: 3 }))
  app.get(`${gmail}/labels`, (c) => {
    const own = labels.map((name, n) => ({ id: `Label_${n + 1}`, name, type: 'user' }))
    return c.json({ labels: [{ id: 'INBOX', name: 'INBOX', type: 'system' }, ...own] })
  })

  const calendar = '/calendar/v3'
  app.get(`${calendar}/users/me/calendarList`, (c) => c.json({ items: [{ id: 'primary' }] }))
  app.get(`${calendar}/calendars/:calendar/events`, (c) => {
    const { updatedMin, maxResults, pageToken } = c.req.query()
    const changed = events.filter(({ updated = '' }) => !updatedMin || updated >= updatedMin)
    const { page: items, nextPageToken } = pageAt(changed, { maxResults, pageToken })
    return c.json({ items, nextPageToken })
  })
  app.get(`${calendar}/calendars/:calendar/events/:id`, (c) => {
    return found(events.find(({ id }) => id === c.req.param('id')))
  })
  app.post(`${calendar}/calendars/:calendar/events`, async (c) => {
    return c.json({ id: 'e-added', ...(await c.req.json()) })
  })
  app.patch(`${calendar}/calendars/:calendar/events/:id`, async (c) => {
    const event = events.find(({ id }) => id === c.req.param('id'))
    return c.json({ ...event, ...(await c.req.json()) })
  })
  app.post(`${calendar}/freeBusy`, (c) => c.json({ calendars: busy }))

  app.get('/v4/spreadsheets/:id', (c) => {
    return c.json({ sheets: Object.keys(tabs).map((title) => ({ properties: { title } })) })
  })
  app.get('/v4/spreadsheets/:id/values/:range', (c) => {
    const range = c.req.param('range')
    const [, tab = ''] = /^'(.*)'!/.exec(range) ?? []
    return c.json({ range, values: tabs[tab.replaceAll("''", "'")] })
  })

  return {
    fetch: (request: Request) => app.fetch(request),
    /** All that was posted or patched, the oldest first. */
    sent,
  }
}

function pageAt<Row>(
  rows: Row[],
  { maxResults = '100', pageToken = '0' }: { maxResults?: string; pageToken?: string },
) {
  const start = Number(pageToken)
  const end = start + Number(maxResults)
  return {
    page: rows.slice(start, end),
    nextPageToken: end < rows.length ? String(end) : undefined,
  }
}

function found(body: unknown) {
  return body ? Response.json(body) : Response.json({}, { status: 404 })
}

/** A message as the Gmail API gives it; `at` is the test’s own. */
export function messageOf({
  id,
  at,
  thread = id,
  labels = ['INBOX'],
  text = '',
  parts,
  headers,
}: PlayedMail) {
  const allHeaders = { From: 'Grace Hopper <grace@example.com>', Subject: 'Tea', ...headers }
  return {
    at,
    id,
    threadId: thread,
    labelIds: labels,
    internalDate: String(at),
    payload: {
      headers: Object.entries(allHeaders).map(([name, value]) => ({ name, value })),
      ...(parts ? { mimeType: 'multipart/mixed', parts } : part('text/plain', text)),
    },
  }
}

/** A part of a mail with its words. */
export function part(mimeType: string, text: string) {
  return { mimeType, body: { data: Buffer.from(text).toString('base64url') } }
}

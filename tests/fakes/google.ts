import { Hono } from 'hono'

type Json = Record<string, unknown>

interface Message {
  id: string
  threadId: string
  labelIds: string[]
  snippet?: string
  internalDate: string
  payload: {
    mimeType?: string
    headers: { name: string; value: string }[]
    body?: { data: string }
    parts?: unknown[]
  }
}

/** A mail as tests say it; its words are plain text. */
export interface PlayedMail {
  id: string
  at: number
  thread?: string
  labels?: string[]
  text?: string
  /** In the payload’s place: other parts than its text. */
  parts?: unknown[]
  headers?: Record<string, string>
}

/**
 * Google’s Gmail, Calendar and Sheets for one account, as its APIs answer. Tests put in what the
 * account holds, and read what was sent.
 *
 *     const google = playedGoogle({ mails: [{ id: 'm1', at: NOW, text: 'Tea?' }] })
 *     const { call } = await testConnector(t, FOLDER, { service: google.fetch })
 */
export function playedGoogle({ mails = [] }: { mails?: PlayedMail[] } = {}) {
  const app = new Hono()
  const google = {
    fetch: (request: Request) => app.fetch(request),
    email: 'ada@example.com',
    messages: mails.map(messageOf),
    labels: [
      { id: 'INBOX', name: 'INBOX', type: 'system' },
      { id: 'Label_1', name: 'Garden', type: 'user' },
    ],
    /** The bodies of all that was posted, put or patched, by path. */
    sent: [] as { path: string; body: Json }[],
  }
  const gmail = '/gmail/v1/users/me'

  app.use(async (c, next) => {
    if (!c.req.header('authorization')?.startsWith('Bearer ')) return c.json({}, 401)
    if (c.req.method !== 'GET') google.sent.push({ path: c.req.path, body: await c.req.json() })
    await next()
  })

  app.get('/v1/userinfo', (c) => c.json({ email: google.email }))

  app.get(`${gmail}/messages`, (c) => {
    const { q = '', maxResults = '100', pageToken = '0' } = c.req.query()
    const [start, most] = [Number(pageToken), Number(maxResults)]
    const found = google.messages
      .filter(
        ({ internalDate }) =>
          Number(internalDate) >= Number(/after:(\d+)/.exec(q)?.[1] ?? 0) * 1000,
      )
      .toSorted((a, b) => Number(b.internalDate) - Number(a.internalDate))
    const end = start + most
    return c.json({
      messages: found.slice(start, end).map(({ id, threadId }) => ({ id, threadId })),
      resultSizeEstimate: found.length,
      ...(end < found.length && { nextPageToken: String(end) }),
    })
  })
  app.post(`${gmail}/messages/send`, (c) => c.json({ id: 'sent', threadId: 'sent-thread' }))
  app.get(`${gmail}/messages/:id`, (c) => {
    const message = google.messages.find(({ id }) => id === c.req.param('id'))
    return message ? c.json(message) : c.json({}, 404)
  })
  app.get(`${gmail}/threads/:id`, (c) => {
    const thread = c.req.param('id')
    const messages = google.messages.filter(({ threadId }) => threadId === thread)
    return messages.length ? c.json({ id: thread, messages }) : c.json({}, 404)
  })
  app.get(`${gmail}/labels`, (c) => c.json({ labels: google.labels }))

  return google
}

function messageOf({
  id,
  at,
  thread = id,
  labels = ['INBOX'],
  text,
  parts,
  headers,
}: PlayedMail): Message {
  const said = { From: 'Grace Hopper <grace@example.com>', Subject: 'Tea', ...headers }
  return {
    id,
    threadId: thread,
    labelIds: labels,
    internalDate: String(at),
    payload: {
      mimeType: parts ? 'multipart/mixed' : 'text/plain',
      headers: Object.entries(said).map(([name, value]) => ({ name, value })),
      ...(parts ? { parts } : { body: { data: base64(text ?? '') } }),
    },
  }
}

export function base64(text: string): string {
  return Buffer.from(text).toString('base64url')
}

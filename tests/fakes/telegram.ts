import { Hono } from 'hono'

/** A message to the bot, or another kind of update when it has none. */
export interface PlayedUpdate {
  message?: object
  channel_post?: object
}

/**
 * Telegram’s Bot API for one bot. Like the real one it hands over the oldest hundred updates, and
 * forgets those before the `offset` that it is asked for.
 *
 *     const telegram = playedTelegram([{ message: { message_id: 1, date: 5, chat: { id: 42, type: 'private' } } }])
 *     const { call } = await testConnector(t, FOLDER, { service: telegram.fetch })
 */
export function playedTelegram(updates: PlayedUpdate[] = []) {
  const app = new Hono()
  const telegram = {
    fetch: (request: Request) => app.fetch(request),
    waiting: updates.map((update, index) => ({ update_id: 1_000 + index, ...update })),
    /** The bodies of all messages that the bot sent. */
    sent: [] as { chat_id: number | string; text: string }[],
  }

  app.all('/:bot/getUpdates', async (c) => {
    const { offset = 0, limit = 100 } = c.req.method === 'POST' ? await c.req.json() : c.req.query()
    telegram.waiting = telegram.waiting.filter(({ update_id }) => update_id >= Number(offset))
    return c.json({ ok: true, result: telegram.waiting.slice(0, Number(limit)) })
  })
  app.all('/:bot/getMe', (c) =>
    c.json({
      ok: true,
      result: { id: 7, first_name: 'Acme', username: 'acme_bot', can_join_groups: true },
    }),
  )
  app.post('/:bot/sendMessage', async (c) => {
    const message = await c.req.json()
    telegram.sent.push(message)
    const chat = { id: 42, type: 'private', username: 'sam' }
    return c.json({ ok: true, result: { message_id: 9, date: 1, chat } })
  })
  return telegram
}

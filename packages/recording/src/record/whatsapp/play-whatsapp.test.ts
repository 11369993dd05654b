import assert from 'node:assert/strict'
import { test } from 'node:test'
import { setImmediate } from 'node:timers/promises'
import { type PlayedEvent, playWhatsApp } from './play-whatsapp.ts'

test('a played socket tells its events in their order and time, until it is ended', async () => {
  const log: unknown[] = []
  const played = (event: string, since: number, user?: { id: string }): PlayedEvent => ({
    request: { socket: 1, event, n: 0 },
    value: { event: since, user },
    since,
    played: () => log.push('played'),
  })
  const load = playWhatsApp({
    events: (socket) =>
      socket === 0
        ? []
        : [played('a', 0), played('b', 1500, { id: 'ada' }), played('a', 1500), played('a', 9000)],
    ask: (request) => ('send' in request ? new Error(`no ${request.send.text}`) : undefined),
    pass: async (ms) => void log.push(ms),
  })
  const { makeSocket } = await load()
  const options = {} as Parameters<typeof makeSocket>[0]
  makeSocket(options)
  const socket = makeSocket(options)
  const { promise: isOver, resolve } = Promise.withResolvers<void>()
  socket.ev.on('a', async (value: number) => {
    await setImmediate()
    log.push(`a ${value} ${socket.user?.id}`)
    if (value === 1500) {
      socket.end()
      resolve()
    }
  })
  await isOver
  await setImmediate()
  assert.deepEqual(log, [0, 'played', 'a 0 undefined', 1500, 'played', 0, 'played', 'a 1500 ada'])

  await assert.rejects(socket.sendMessage('ada', { text: 'hello' }), /no hello/)
  await socket.logout()
})

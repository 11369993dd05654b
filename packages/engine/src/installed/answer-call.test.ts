import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Channel } from '#packages/extension-sdk/src/channel.ts'
import type { ToChild } from '#packages/extension-sdk/src/types.ts'
import { answerCall } from './answer-call.ts'
import type { Child } from './child.ts'
import { engineOn, scratch } from './test-extensions.ts'

test('a child has only so many calls answered at a time', async (t) => {
  const { e } = engineOn(t, scratch(t))
  const told: ToChild[] = []
  let unread = 0
  const channel: Partial<Channel> = {
    open: () => true,
    unread: () => unread,
    send: (message) => told.push(message as ToChild),
  }
  const child = { open: 0, inflight: new Map(), channel } as Partial<Child> as Child
  const ask = (id: number) =>
    answerCall(e, 'notes', child, { t: 'call', id, name: 'demo.read_caller', input: {} })

  await Promise.all(Array.from({ length: 7000 }, (_, id) => ask(id)))
  const refused = told.filter((answer) => 'error' in answer)
  assert.ok(refused.length > 0 && refused.length < 2000, `${refused.length} refused`)
  assert.deepEqual(refused[0], {
    t: 'called',
    id: 7000 - refused.length,
    error: { line: 'Too many calls at once.', fix: 'Wait for some of them, then call again.' },
  })
  await ask(7000)
  assert.ok('card' in (told.at(-1) ?? {}))
  unread = 100_000_000
  await ask(7001)
  assert.deepEqual(told.at(-1), { ...refused[0], id: 7001 }, 'it reads no answers')
})

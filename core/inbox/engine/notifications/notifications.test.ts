import assert from 'node:assert/strict'
import { join } from 'node:path'
import { test } from 'node:test'
import { inEngine } from '#packages/engine'
import { testApp } from '#packages/engine/test-app.ts'
import { inbox } from '../bound.ts'
import type { InboxNotification } from '../types.ts'
import { putNotification } from './notifications.ts'

const HELLO = { line: 'Hello', open: '#/spaces/1', automation: { id: 'au-1', name: '' } }

interface Listed {
  items: InboxNotification[]
  unread: number
}

test('a notification is kept on one line, rings, and is read once', async (t) => {
  const { e, ask } = await testApp(t, join(import.meta.dirname, '../..'))
  const rung: string[] = []
  e.hooks.doorbell = async (line) => {
    rung.push(line)
    return 'rang'
  }
  const put = (more: object) => inEngine(e, () => e.hooks.inbox?.notify({ ...HELLO, ...more }))
  assert.equal(
    put({ line: ' Hello\n there ', do: 'Answer', host: 'design' })?.open,
    '#/inbox/notifications',
  )
  put({ host: 'lab', link: '#/lab/1' })
  await new Promise(setImmediate)

  const { body } = await ask<Listed>('GET /inbox/notifications')
  assert.equal(body.unread, 2)
  const [second, first] = body.items
  assert.deepEqual([first?.line, first?.host, second?.host], ['Hello there', 'inbox', 'lab'])
  assert.equal(first?.automation.name, 'An automation')
  assert.deepEqual(first?.rang, { desktop: 'no app', phone: 'rang' })
  assert.deepEqual(rung, ['Hello there · Answer', 'Hello'])

  const read = (ids?: string[]) => ask<Listed>('POST /inbox/notifications/read', { ids })
  assert.equal((await read([first?.id ?? ''])).body.unread, 1)
  assert.equal((await read()).body.unread, 0)
})

for (const [what, more, line] of [
  ['without words', { line: ' \n' }, 'A notification needs its words.'],
  [
    'with a link to a file server',
    { link: 'ftp://a.co/x' },
    'Its link is neither a place in the window (#/…) nor a web link (https://…).',
  ],
  [
    'that opens a web page',
    { open: 'https://a.co' },
    'A notification opens at a place in the window (#/…).',
  ],
] as const) {
  test(`a notification ${what} is refused`, async (t) => {
    const { e } = await testApp(t)
    inEngine(e, () => {
      assert.throws(() => putNotification({ ...HELLO, ...more }), { line, status: 400 })
      assert.equal(inbox().notifications.count(), 0)
    })
  })
}
